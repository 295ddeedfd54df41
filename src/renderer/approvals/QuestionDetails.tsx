import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { showControlCharacters } from "@/renderer/kit/controlCharacters";
import { Output } from "@/renderer/messages/tools/DesktopToolBlock";
import { foldBlanks, kindsOfQuestions, previewLine } from "./approvalTexts";

/** All that will happen if the user allows it. */
export function QuestionDetails({ pending }: { pending: PendingDesktopLocalApproval }) {
  const { kind, reason, borrowedFolder, cwdRelative, replaces } = pending;
  const text = getDesktopAgentMessages(useLocale().locale);
  const preview = previewLine(pending);
  const { caption } = kindsOfQuestions[kind];
  const place = [borrowedFolder, cwdRelative]
    .filter((folder) => folder && folder !== ".")
    .join("/");
  return (
    // Words of scripts that run from right to left would change places with others. However long the
    // rest is, what will happen stays in view.
    <div className="wrap-anywhere [&_:is(code,p,pre)]:[unicode-bidi:bidi-override] [&>p]:mx-2.5 [&>p]:mb-1.5 [&>p]:max-h-20 [&>p]:overflow-auto [&>p]:text-muted-foreground [&>p]:text-xs">
      {caption && <p>{text[caption]}</p>}
      <Output
        text={foldBlanks(preview, text)}
        more={formatDesktopAgentMessage(text.localApprovalLength, {
          characters: preview.length,
        })}
      />
      {replaces && <p>{text.localApprovalReplaces}</p>}
      {place && (
        <p>
          {text.localApprovalCwd} <code className="font-mono">{showControlCharacters(place)}</code>
        </p>
      )}
      {reason && (
        <p>
          {text.localApprovalReason} {showControlCharacters(reason)}
        </p>
      )}
      {kind === "cli_plugin_run" && <p>{text.localApprovalCliPluginHint}</p>}
    </div>
  );
}
