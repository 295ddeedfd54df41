/*
 * Holds the qingyu documents that concern the company at large or its website: page copy, house
 * rules, drafts and reports. sampleDocuments runs them through its completion step, which turns
 * hoursAgo into a time and fills in an author and a published state where an entry states none. An
 * entry without folderId reaches completeDocument without one.
 */
import type { SampleDocument } from "../documents";

/**
 * An entry with isPublished false, such as okr-draft, gets publishedAt null. Leaving the flag out
 * publishes it at its last update, so travel counts as published 610 hours ago. Where
 * authorAgentId is set the user becomes null, while handbook, which names nobody, falls to linyue.
 * The body of the competitor-scan event quotes the title of competitor-report, so the two have to
 * change together.
 */
export const companyDocuments: SampleDocument[] = [
  {
    slug: "homepage-copy",
    title: "官网首屏文案",
    summary: "第二稿，只说一件事。",
    folderId: "beaconroot",
    authorUserId: "suqing",
    hoursAgo: 100,
    body: `**标题**：和同事、智能体在同一个地方把事做完

**副标题**（待定稿）：聊天、文档和团队动态都在一个窗口里，谁做了什么，一看就知道。

**按钮**：免费试用

## 为什么不提「AI」

测试里，带「AI」的标题点击更多，留下来的更少。人们来看热闹，然后离开。`,
  },
  {
    slug: "seo-notes",
    title: "SEO notes",
    summary: "Which words people really type.",
    folderId: "beaconroot",
    authorUserId: "tomas",
    hoursAgo: 260,
    body: `People don't search for "collaboration platform". They type what hurts: 「客服回答不一致」, "handover notes template", 「会议纪要自动整理」.

One page for each of these, with an answer that works without our product. The page may mention us once, at the end.

首页标题保持在 28 个字以内，超过的部分在搜索结果里看不到。`,
  },
  {
    slug: "handbook",
    title: "新人手册",
    summary: "第一周要做的事，和不用担心的事。",
    hoursAgo: 20,
    body: `欢迎。第一周只有三件事：装好电脑，认识人，提一个你觉得奇怪的地方。

## 第一天

上午十点到，行政在前台等你。电脑已经装好，账号写在桌上的卡片里，登录后请立刻改密码。

## 第一周

每天和一位同事吃午饭，名单在日历里。周五下午和林悦聊半小时，聊聊那个奇怪的地方：新人的眼睛只有一次。

## 不用担心

没有人期待你第一周提交代码。问重复的问题也没关系，答案写进这份手册就好。`,
  },
  {
    slug: "meeting-rules",
    title: "会议约定",
    summary: "没有议程就不开，开完必须有记录。",
    hoursAgo: 400,
    body: `没有议程的会可以不参加，不需要理由。

默认 25 分钟。需要 50 分钟的，在邀请里写明为什么。

每个会都有一份记录，发在动态里：决定了什么，谁去做，什么时候。没有决定的会，也写一句「没有决定」。`,
  },
  {
    slug: "travel",
    title: "差旅报销指南",
    summary: "出差前看一眼，回来少填两张表。",
    hoursAgo: 610,
    body: `高铁二等座、经济舱直接订，不用审批。酒店一线城市每晚 600 元以内，其他城市 450 元。

打车凭电子发票报销，餐补每天 120 元，不需要发票。

回来七天内提交，当月工资一起发。超过三十天的，请先找陈默说明。`,
  },
  {
    slug: "okr-draft",
    title: "二季度 OKR",
    summary: "草稿，周五定稿。",
    isPublished: false,
    hoursAgo: 8,
    body: `## 桌面端成为重度用户的默认入口

- 第二周留存达到 50%
- 冷启动到可以输入，两秒以内

## 数据平台准时

- 早上七点前送达日报，全季度最多迟到两次

## 官网说得清楚

- 十个陌生人里有七个，五秒后说得出我们做什么`,
  },
  {
    slug: "competitor-report",
    title: "竞品月报",
    summary: "三家产品这个月的更新、定价和用户评价。",
    isPublished: false,
    authorAgentId: "scout",
    hoursAgo: 44,
    body: `本月三家都在做桌面端，方向却不一样。

**A 家**上线了会议转写，免费版每月 300 分钟。评论里最多的抱怨仍然是启动慢。

**B 家**把团队版涨价 18%，同时取消了五人以下的折扣。论坛里有 40 多条讨论在找替代品。

**C 家**重写了搜索，输入第一个字就有结果。它没有文档功能，但评分是三家里最高的 4.7。

数据来源：公开的更新日志、定价页和应用商店评论，采集于上周日。`,
  },
  {
    slug: "weekly-digest",
    title: "周报草稿",
    summary: "从本周动态整理，等待确认。",
    isPublished: false,
    authorAgentId: "scout",
    hoursAgo: 15,
    body: `**完成**：网关升级到 v2.8，延迟下降三成；分屏聊天上线；发布手册定稿。

**进行中**：Beta 发布准备，还差签名证书和离线提示文案。

**需要决定**：Beta 用户激励预算 8 万元，等待审批。`,
  },
  {
    slug: "empty-note",
    title: "未命名文档",
    isPublished: false,
    hoursAgo: 70,
    body: "",
  },
];
