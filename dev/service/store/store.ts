import { samplePeople } from "../sample/people";
import type { Membership, Organization, SignInSession, User } from "./people";

/** Every record is kept once, in the table of its name. */
interface Records {
  organization: Organization;
  user: User;
  membership: Membership;
  signInSession: SignInSession;
}

export type Table<Row> = Map<string, Row>;
export type Store = { [Name in keyof Records]: Table<Records[Name]> };
export type Rows = { [Name in keyof Records]?: Records[Name][] };

export const store: Store = {
  organization: new Map(),
  user: new Map(),
  membership: new Map(),
  signInSession: new Map(),
};

const samples: ((now: number) => Rows)[] = [samplePeople];

/** Brings back the sample data, whose times count back from `now`. Sign-ins stay. */
export function fillStore(now = Date.now()): void {
  for (const [name, table] of Object.entries(store)) {
    if (name !== "signInSession") table.clear();
  }
  for (const sample of samples) {
    for (const [name, rows] of Object.entries(sample(now))) {
      const table = store[name as keyof Store] as Table<{ id: string }>;
      for (const row of rows) table.set(row.id, row);
    }
  }
}

export function select<Row>(table: Table<Row>, fits: (row: Row) => boolean): Row[] {
  return [...table.values()].filter(fits);
}

/** Letters and digits only, since ids travel in mentions, image addresses and links. */
export function newId(prefix: string): string {
  return prefix + Math.random().toString(36).slice(2, 9);
}

let latest = 0;

/** The time of a change. No two are alike, so that a time can stand for a version. */
export function timeOfChange(): string {
  latest = Math.max(Date.now(), latest + 1);
  return new Date(latest).toISOString();
}
