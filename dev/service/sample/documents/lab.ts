/*
 * Holds the documents of the second organization. sampleDocuments completes this list with harbor
 * instead of qingyu, which is why it is kept apart from the others.
 */
import type { SampleDocument } from "../documents";

/**
 * Both entries name their author, since the default would be linyue. The folder pierroot belongs
 * to harbor too, so document and folder agree.
 */
export const labDocuments: SampleDocument[] = [
  {
    slug: "lab-handbook",
    title: "Lab handbook 实验室手册",
    summary: "Keys, machines, and who to call.",
    authorUserId: "amelia",
    hoursAgo: 130,
    body: `The lab is open from eight to eight. The last one out switches off the soldering station and signs the sheet at the door.

锂电池充电时必须有人在场。急救箱在水槽上方，灭火器在两侧门边。

Broken something? Write it on the board. Nobody pays, but everybody needs to know.`,
  },
  {
    slug: "pier-protocol",
    title: "Pier protocol",
    summary: "How we observe a shift handover.",
    folderId: "pierroot",
    authorUserId: "tomas",
    hoursAgo: 90,
    body: `Two observers for each handover, standing apart. One writes down what is said, the other what is done.

Don't ask, don't help, don't nod. 交接结束后再提问，每人最多三个问题。

Notes are typed up the same day. The paper goes into the locked drawer, names stay on the paper.`,
  },
];
