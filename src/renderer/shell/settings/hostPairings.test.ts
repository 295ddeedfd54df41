import { expect, test } from "vitest";
import type { HostPairing } from "@/bridge/pairing";
import { describeDevice, groupPairings } from "./hostPairings";

const phone = { id: "a", status: "pending", clientDeviceId: "phone1", clientPlatform: "ios" };
const unclaimed = { id: "b", status: "pending", clientDeviceId: " " };
const approved = { ...phone, id: "c", status: "approved" };
const rejected = { ...phone, id: "d", status: "rejected" };

test.each<[string, HostPairing[], ReturnType<typeof groupPairings>]>([
  [
    "a code that nobody has scanned",
    [unclaimed, { id: "e", status: "pending" }],
    { claimed: [], approved: [] },
  ],
  [
    "one phone of each kind",
    [phone, unclaimed, approved, rejected],
    { claimed: [phone], approved: [approved] },
  ],
  ["no open code", [phone], { claimed: [phone], approved: [] }],
])("%s", (_case, pairings, groups) => expect(groupPairings(pairings)).toEqual(groups));

test("a device without a name goes by its id", () => {
  expect(describeDevice({ ...phone, clientLabel: " 林悦的手机 " })).toBe("林悦的手机 · ios");
  expect(describeDevice({ ...phone, clientLabel: " " })).toBe("phone1 · ios");
});
