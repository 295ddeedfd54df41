import type { ElementContent } from "hast";
import { refractor } from "refractor";
import dart from "refractor/dart";
import docker from "refractor/docker";
import graphql from "refractor/graphql";
import jsx from "refractor/jsx";
import nginx from "refractor/nginx";
import powershell from "refractor/powershell";
import toml from "refractor/toml";
import tsx from "refractor/tsx";
import wasm from "refractor/wasm";

for (const language of [dart, docker, graphql, jsx, nginx, powershell, toml, tsx, wasm]) {
  refractor.register(language);
}
refractor.alias({ php: "php-template", python: "python-repl" });

/** Longer code stays uncoloured; it would hold up the page. */
const LONGEST = 30_000;

export const isColoured = (code: string, language: string) =>
  code.length <= LONGEST && refractor.registered(language);

/** The code's words with the classes of their colours, for a language that has some. */
export const highlight = (code: string, language: string) =>
  refractor.highlight(code, language).children as ElementContent[];
