import { dev } from "./client";

// Runs before every file of tests, which may leave the service in any state.
await dev({ reset: true });
