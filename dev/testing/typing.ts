import { act } from "react";

/** Types a text into a field as a person does, of whom React hears by the field's own events. */
export async function typeInto(field: EventTarget | null | undefined, text: string) {
  if (!field) throw new Error("There is no such field");
  await act(async () => {
    const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), "value") ?? {};
    set?.call(field, text);
    field.dispatchEvent(new Event("input", { bubbles: true }));
  });
}
