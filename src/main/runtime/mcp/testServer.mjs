// A server for the tests. What follows its path on the command line says how it misbehaves.
import { Server } from "@modelcontextprotocol/sdk/server/index.js";
import { StdioServerTransport } from "@modelcontextprotocol/sdk/server/stdio.js";
import { CallToolRequestSchema, ListToolsRequestSchema } from "@modelcontextprotocol/sdk/types.js";

const misbehaves = (way) => process.argv.includes(way);
const text = (value) => ({ content: [{ type: "text", text: String(value) }] });

const tools = {
  pid: () => text(process.pid),
  echo: (args) => text(JSON.stringify(args)),
  " 查 找__all/$(id) ": () => text("found"),
  environment: ({ names }) => text(names.map((name) => process.env[name])),
  folder: () => text(process.cwd()),
  slow: () => new Promise((resolve) => setTimeout(resolve, 500, text("done"))),
  refuse: () => {
    throw new Error("not today");
  },
  crash: () => process.exit(3),
  flood: () => text("x".repeat(20_000_000)),
};

const server = new Server({ name: "test", version: "1" }, { capabilities: { tools: {} } });
server.setRequestHandler(ListToolsRequestSchema, () => {
  if (misbehaves("no-list")) throw new Error("no list");
  return {
    tools: [
      ...Object.keys(tools).map((name) => ({ name })),
      {
        name: "store",
        description: " Keeps a note ",
        inputSchema: { type: "object", properties: { output: { type: "string" } } },
      },
      ...(misbehaves("nameless") ? [{ name: " " }] : []),
    ],
  };
});
server.setRequestHandler(CallToolRequestSchema, ({ params }) =>
  tools[params.name](params.arguments),
);

if (misbehaves("stubborn")) {
  process.on("SIGTERM", () => {});
  setInterval(() => {}, 1000);
}
if (misbehaves("talkative")) console.log("Listening…\n{}\n[]\nnull");
await server.connect(new StdioServerTransport());
