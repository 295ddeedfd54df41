import { RefreshCw, Shuffle } from "lucide-react";
import { useState } from "react";
import {
  buildDeterministicBatchSeeds,
  buildDicebearPreviewUrl,
  DICEBEAR_STYLES,
  randomDicebearSeed,
} from "@/renderer/client/pictures/avatarSeeds";
import { Avatar } from "@/renderer/kit/Avatar";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { Field } from "@/renderer/kit/Field";
import { IconButton } from "@/renderer/kit/IconButton";
import { Input } from "@/renderer/kit/Input";
import { SelectField } from "@/renderer/kit/SelectField";
import { AgentEditHint } from "./AgentEditSection";
import { type AgentAvatarState, avatarUrlOf, defaultSelection } from "./agentAvatar";

const BATCH_SIZE = 6;

const STYLE_LABELS = {
  avataaars: "卡通人物",
  bottts: "机器人",
  lorelei: "插画人物",
  "pixel-art": "像素",
  "fun-emoji": "表情",
};

interface AgentAvatarDialogProps extends AvatarChoiceProps {
  open: boolean;
  onClose(): void;
}

/** Chooses a drawn avatar for an agent. Nothing of it is kept before it is confirmed. */
export function AgentAvatarDialog({ open, onClose, onChange, ...choice }: AgentAvatarDialogProps) {
  return (
    <Dialog open={open} onOpenChange={(next) => next || onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>选择头像</DialogTitle>
          <DialogDescription>预览来自 DiceBear；保存数字员工后会写入本站存储。</DialogDescription>
        </DialogHeader>
        <AvatarChoice
          {...choice}
          onCancel={onClose}
          onChange={(avatar) => {
            onChange(avatar);
            onClose();
          }}
        />
      </DialogContent>
    </Dialog>
  );
}

export interface AvatarChoiceProps {
  /** Of the agent, which suggests a picture. */
  name: string;
  value: AgentAvatarState;
  onChange(avatar: AgentAvatarState): void;
}

function AvatarChoice({
  name,
  value,
  onChange,
  onCancel,
}: AvatarChoiceProps & { onCancel(): void }) {
  const [start] = useState(() => (value.mode === "dicebear" ? value : defaultSelection(name)));
  const [style, setStyle] = useState(start.style);
  const [seed, setSeed] = useState(start.seed);
  const [batch, setBatch] = useState(() => buildDeterministicBatchSeeds(start.seed, BATCH_SIZE));
  const chosenSeed = seed.trim() || defaultSelection(name).seed;
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        onChange({ mode: "dicebear", style, seed: chosenSeed });
      }}
    >
      <div className="flex items-center gap-4">
        <figure className="grid justify-items-center gap-1">
          <Avatar src={buildDicebearPreviewUrl(style, chosenSeed)} className="size-20" />
          <figcaption className="text-muted-foreground text-xs">当前预览</figcaption>
        </figure>
        <div className="grid min-w-0 flex-1 gap-3">
          <SelectField
            label="风格"
            value={style}
            options={DICEBEAR_STYLES.map((each) => [each, STYLE_LABELS[each]] as const)}
            onChange={setStyle}
          />
          <div className="flex items-end gap-1">
            <Field label="Seed" className="flex-1">
              <Input
                value={seed}
                placeholder="用于生成稳定图案"
                maxLength={64}
                onValueChange={setSeed}
              />
            </Field>
            <IconButton size="icon" label="随机 seed" onClick={() => setSeed(randomDicebearSeed())}>
              <Shuffle aria-hidden />
            </IconButton>
          </div>
        </div>
      </div>
      <div className="flex items-center gap-3">
        <Button
          variant="outline"
          size="xs"
          onClick={() => setBatch(Array.from({ length: BATCH_SIZE }, randomDicebearSeed))}
        >
          <RefreshCw aria-hidden />
          换一批
        </Button>
        <AgentEditHint>点击预设直接选取</AgentEditHint>
      </div>
      <div className="grid grid-cols-6 gap-2">
        {batch.map((preset) => (
          <button
            key={preset}
            type="button"
            aria-label={`选择 seed ${preset}`}
            aria-pressed={preset === chosenSeed}
            className={cn(
              "grid aspect-square place-items-center rounded-lg border hover:bg-muted",
              preset === chosenSeed && "border-primary bg-accent",
            )}
            onClick={() => setSeed(preset)}
          >
            <Avatar src={buildDicebearPreviewUrl(style, preset)} className="size-11" />
          </button>
        ))}
      </div>
      <DialogFooter>
        {avatarUrlOf(value) && (
          <Button
            variant="ghost"
            size="sm"
            className="sm:mr-auto"
            onClick={() => onChange({ mode: "cleared" })}
          >
            清除头像
          </Button>
        )}
        <Button variant="outline" size="sm" onClick={onCancel}>
          取消
        </Button>
        <Button type="submit" size="sm">
          使用此头像
        </Button>
      </DialogFooter>
    </form>
  );
}
