import { toString as describeExpression } from "cronstrue";
import "cronstrue/locales/zh_CN";
import { describeCronPreset, parseCronPreset } from "./cronPresets";

/** Any expression in words; empty for one that is none. */
function describeCron(expression: string) {
  try {
    return describeExpression(expression, { locale: "zh_CN", use24HourTimeFormat: true });
  } catch {
    return "";
  }
}

export function describeScheduleCron(expression: string) {
  const preset = parseCronPreset(expression);
  return preset ? describeCronPreset(preset) : describeCron(expression);
}
