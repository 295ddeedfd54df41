import { useState } from "react";
import { Button } from "@/renderer/kit/Button";
import { AgentAvatarDialog, type AvatarChoiceProps } from "./AgentAvatarDialog";
import { AgentEditHint } from "./AgentEditSection";
import { AgentPicture } from "./AgentPicture";
import { avatarUrlOf } from "./agentAvatar";

interface AgentDicebearAvatarPickerProps extends AvatarChoiceProps {
  disabled: boolean;
}

/** An avatar among the fields of a form, and what changes it. */
export function AgentDicebearAvatarPicker(props: AgentDicebearAvatarPickerProps) {
  const { disabled, ...choice } = props;
  const { name, value, onChange } = choice;
  const [isChoosing, setChoosing] = useState(false);
  const src = avatarUrlOf(value);
  return (
    <div className="grid gap-2">
      <div>
        <b>头像</b>
        <AgentEditHint>预览来自 DiceBear；保存后将头像存入本站存储。</AgentEditHint>
      </div>
      <div className="flex items-center gap-2">
        <AgentPicture name={name} src={src} className="size-8" />
        <Button variant="outline" size="sm" disabled={disabled} onClick={() => setChoosing(true)}>
          {src ? "更换头像" : "选择头像"}
        </Button>
        {src && (
          <Button
            variant="ghost"
            size="sm"
            disabled={disabled}
            onClick={() => onChange({ mode: "cleared" })}
          >
            清除
          </Button>
        )}
      </div>
      <AgentAvatarDialog open={isChoosing} onClose={() => setChoosing(false)} {...choice} />
    </div>
  );
}
