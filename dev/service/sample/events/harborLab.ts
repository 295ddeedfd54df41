/*
 * Builds the sample events of the harbour lab as plain rows, with one function that fills in the
 * only time that depends on the clock. The rows carry no id, and the numbers 41 to 46 set their
 * place: since number 1 is the newest event, 41 is the newest here and 46 the oldest. The people
 * named in `createdById` and `assigneeUserId` belong to the harbor organization in `roles`, and
 * each `type` is a slug among the event types in projects.ts.
 */
import { DAY, type SampleEvent, type TimeFromNow } from "./sampleEvent";

/**
 * Returns new rows on each call, so a caller may change them freely. `at` is used once: the field
 * trip is due at `at(5 * DAY)`, which is `at(120)`, because DAY counts hours here. Notification
 * "evt41" in inbox.ts quotes the title of the first row, so a new title has to be copied there.
 * Links inside a body are checked by sample.test.ts, but `sources` is outside the body and isn't.
 */
export function harborLabEvents(at: TimeFromNow): SampleEvent[] {
  return [
    {
      n: 41,
      slug: "pier-kickoff",
      type: "meeting-record",
      title: "Pier kickoff: research questions",
      summary: "Three questions for the first year, and what would count as an answer.",
      createdById: "tomas",
      body: `We start with three questions: how do dock workers hand over a shift, what gets lost on the way, and does a written trace help or only add work?

Each question has a result that would prove us wrong. If handovers with notes take longer and lose as much, we say so and stop.

Amelia writes the ethics application; the first visits need it.`,
    },
    {
      n: 42,
      slug: "sensor-batch",
      type: "incident",
      title: "Sensor batch 传感器批次校准偏差",
      summary: "第三批 24 个传感器读数偏高 1.8 度，已停用。",
      createdById: "amelia",
      importance: 2,
      body: `第三批的 24 个温度传感器读数整体偏高 1.8 度。对照组发现的，用冰水校准确认过两次。

The affected readings are marked, not deleted. Whoever used data from the last ten days should run the import again.

供应商答应下周换货。`,
    },
    {
      n: 43,
      slug: "field-trip",
      type: "plan-item",
      title: "码头实地走访计划",
      summary: "两个班次，四个人，只看不问。",
      createdById: "linyue",
      commitmentStatus: "OPEN",
      deadlineAt: at(5 * DAY),
      body: `早班五点半、夜班十点，各跟一个完整的交接。第一次只看不问，问题留到第二次。

需要带：反光背心、安全帽、纸质记录本。码头不允许拍照，手机放在值班室。

Tomás 负责联系港区，名单周三前报上去。`,
    },
    {
      n: 44,
      slug: "paper-draft",
      type: "task",
      title: "Paper draft v0.3 修改意见",
      summary: "Method is solid; the introduction still promises more than we show.",
      createdById: "amelia",
      commitmentStatus: "IN_PROGRESS",
      assigneeUserId: "tomas",
      body: `The method section reads well now. Two things before we send it out:

- The introduction promises "all ports"; we studied one.
- Figure 2 needs the raw counts beside the percentages.

参考文献格式请统一，现在有三种。`,
    },
    {
      n: 45,
      slug: "dataset-release",
      type: "feature-release",
      title: "Open dataset 首次公开",
      summary: "12,400 handover notes, names and ships removed.",
      createdById: "tomas",
      body: `The first version of the dataset is public: 12,400 shift handover notes from one port, over eight months.

Names, ships and phone numbers were removed by script and checked by two people on a sample of 500. 如果仍然发现个人信息，请直接写信，我们当天撤下。`,
    },
    {
      n: 46,
      slug: "lab-safety",
      type: "knowledge-outcome",
      title: "实验室安全须知更新",
      summary: "新增锂电池一节，急救箱换了位置。",
      createdById: "amelia",
      collections: ["Lab handbook"],
      sources: [{ label: "Lab handbook 实验室手册", url: "/docs/lab-handbook", isPrimary: true }],
      body: `两处变化：锂电池充电时必须有人在场；急救箱从门口移到了水槽上方。

Everybody signs the new version once, on paper, before the next session.`,
    },
  ];
}
