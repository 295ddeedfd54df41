import type { Element } from "hast";
import type { ComponentType, JSX } from "react";

export interface ExtraProps {
  /** What is drawn, as it stands in the text. */
  node?: Element;
}

/** What draws the elements of a text, by their names. */
export type Components = {
  [Name in keyof JSX.IntrinsicElements]?: ComponentType<JSX.IntrinsicElements[Name] & ExtraProps>;
};
