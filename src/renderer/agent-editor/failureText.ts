import { refusalReason } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import { UnknownOutcome } from "@/renderer/client/orders";

/** Why something that was ordered in the editor has failed; `refused` stands for a missing reason. */
export function failureText(error: unknown, refused: string, unreachable = "网络错误") {
  if (error instanceof UnknownOutcome) return error.message;
  return error instanceof DesktopHttpError ? refusalReason(error) || refused : unreachable;
}
