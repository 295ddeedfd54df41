import { expect, test } from "vitest";
import { resolveFenceLanguage } from "./fenceLanguage";

test.each([
  ["TS", "x", "typescript"],
  ["c++", "x", "cpp"],
  ["foo", "x", "foo"],
  ["constructor", "x", "constructor"],
])("a fence named %s", (name, code, language) => {
  expect(resolveFenceLanguage(name, code)).toEqual({ language, inferred: false });
});

test.each([
  ["", "text"],
  ['{"a": [1]}', "json"],
  ['{"a": 1,}', "text"],
  ['{"a": null,}', "typescript"],
  ["#!/bin/bash\nls", "bash"],
  ["#!/usr/bin/env bash\nls", "text"],
  ["export TOKEN=x\ncurl -H $TOKEN", "bash"],
  ["select a from b", "sql"],
  ["with open(path) as file:\n  print(file)", "sql"],
  ["def run(self):\n  pass", "python"],
  ['import os\nprint("hi")', "javascript"],
  ["def f(x):\n  pass", "text"],
  ["<Card title={x}>hi</Card>", "markup"],
  ["function f(a): { b } {}", "typescript"],
  ["let a = 1", "javascript"],
  ["a=>b", "javascript"],
  ["a => b", "text"],
])("guesses what %j is written in", (code, language) => {
  expect(resolveFenceLanguage("plaintext", code)).toEqual({
    language,
    inferred: language !== "text",
  });
});

test("guesses in time", () => {
  const start = process.cpuUsage();
  resolveFenceLanguage(null, `a${"\n ".repeat(100_000)}b ${"<a".repeat(50_000)}`);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
});
