import { expect, test } from "vitest";
import { isWrapped } from "./lines";

const README = `本项目是桌面端的部署脚本，负责把构建好的安装包上传到内部的
镜像站，并且在灰度发布的过程中逐步调整比例。脚本本身不保存
任何密钥，所有的凭据都从环境变量中读取。`;
const COMMIT = `The upload kept its own reference to the session, so signing out
while a part was on its way left a request without a token. 修复后
上传会在退出登录时取消。`;
const MAIL = `the release of version 2.8 is planned for next week; please finish
your open tasks until Friday, and tell Tom what is late.`;

const FACTS = `发件人: 王磊 <wanglei@harbor-logistics.example>
发送时间: 2026年12月31日 18:22
主题: Re: 桌面端离线能力`;
const POINTS = `Beta 只收六项功能，包括聊天、分屏、动态、知识库、离线草稿和通知
多窗口推迟到正式版，因为它会让登录状态的测试量翻倍`;
const STEPS = `先把这台电脑上的依赖全部更新到最新的版本，再打开项目所在的文件夹
npm run build 会把结果放进 out 文件夹`;
const SENTENCES = `仓库的同事每天有两到三个小时没有网络，现在他们把内容先写在纸上。
回到办公室以后再把它们录入到电脑里，所以每个星期都会漏掉几条。
希望可以离线保存。`;

test.each([
  ["a README", README, true],
  ["the message of a commit", COMMIT, true],
  ["a mail", MAIL, true],
  ["facts", FACTS, false],
  ["points", POINTS, false],
  ["steps", STEPS, false],
  ["sentences", SENTENCES, false],
])("knows whether the lines of %s were broken by a program", (_, text, expected) => {
  expect(isWrapped(text.split("\n"))).toBe(expected);
});
