import { createContext } from "react";

/** False in what stays drawn while something else stands in its place, as behind another tab. */
export const InSight = createContext(true);
