// An MCP server for tests. Words on its command line say how it misbehaves.
import { writeFileSync } from "node:fs";
import { Server } from "@modelcontextprotocol/sdk/server/index.js";
import { StdioServerTransport } from "@modelcontextprotocol/sdk/server/stdio.js";
import { CallToolRequestSchema, ListToolsRequestSchema } from "@modelcontextprotocol/sdk/types.js";

const misbehaves = (way) => process.argv.includes(way);
const text = (value) => ({ content: [{ type: "text", text: String(value) }] });

const tools = {
  echo: (args) => text(JSON.stringify(args)),
  " 查 找__all/$(id) ": () => text("found"),
  surroundings: ({ names }) => text([process.cwd(), ...names.map((name) => process.env[name])]),
  pid: () => text(process.pid),
  wait: () => new Promise((resolve) => setTimeout(resolve, 500, text("done"))),
  fail: () => {
    throw new Error("not today");
  },
  flood: () => text("x".repeat(40_000_000)),
  progress: (_args, { progressToken }) => text(progressToken === undefined ? "unasked" : "asked"),
  store: (note) => text(`stored ${JSON.stringify(note)}`),
};

const storeSchema = { type: "object", properties: { output: { type: "string" } } };

const server = new Server({ name: "test", version: "1" }, { capabilities: { tools: {} } });
server.setRequestHandler(ListToolsRequestSchema, ({ params }) => {
  if (misbehaves("listless")) throw new Error("no list today");
  const listed = Object.keys(tools).map((name) => ({
    name: misbehaves("nameless") ? " " : name,
    ...(name === "store" && { description: " Keeps it ", inputSchema: storeSchema }),
  }));
  const isFirstPage = params?.cursor === undefined;
  return isFirstPage
    ? { tools: listed.slice(0, 5), nextCursor: "more" }
    : { tools: listed.slice(5) };
});
server.setRequestHandler(CallToolRequestSchema, ({ params }) =>
  tools[params.name](params.arguments, params._meta ?? {}),
);

if (misbehaves("stubborn")) {
  process.on("SIGTERM", () => {});
  setInterval(() => {}, 1000);
}
if (misbehaves("tidy")) {
  process.stdin.on("end", () => setTimeout(() => writeFileSync("tidied", ""), 200));
}
if (misbehaves("endless")) {
  const flood = () => process.stdout.write("y\n".repeat(10_000), flood);
  flood();
}
if (misbehaves("talkative")) console.log('Listening\n{"jsonrpc":"2.0"}\n[]\nnull\n');
if (misbehaves("silent")) process.stdin.resume();
else await server.connect(new StdioServerTransport());
