import { Check, Mic } from "lucide-react";
import { useState } from "react";
import { useLoaded } from "@/renderer/client/loading";
import { Badge } from "@/renderer/kit/Badge";
import { Button } from "@/renderer/kit/Button";
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { Bead, SpokenStatus } from "@/renderer/kit/Status";

const DEVICE = "前台桌面音箱";

interface VoiceDevice {
  isBound: boolean;
  wakeWord: string;
}

/** A look at what it will be like to have an agent on a desktop speaker. Nothing is stored. */
export function VoiceDeviceCard({ readOnly }: { readOnly: boolean }) {
  const [device, setDevice] = useState<VoiceDevice>({ isBound: false, wakeWord: "你好Tovrin" });
  const [isOpen, setOpen] = useState(false);
  const { isBound, wakeWord } = device;
  return (
    <section className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <span className="grid size-10 shrink-0 place-items-center rounded-lg border bg-surface-secondary text-muted-foreground">
        <Mic aria-hidden />
      </span>
      <div className="min-w-0 flex-1 basis-52">
        <h3 className="flex items-center gap-2 text-ui">
          桌面语音设备
          <Badge>体验预览</Badge>
        </h3>
        <p className="text-muted-foreground">
          把这个数字员工带到桌面音箱，绑定后可配置唤醒词与音色。
        </p>
        {isBound && (
          <SpokenStatus className="flex items-center gap-1 text-success">
            <Check aria-hidden className="size-3.5 shrink-0" />
            <span className="wrap-anywhere min-w-0">
              {DEVICE} · 唤醒词「{wakeWord}」
            </span>
          </SpokenStatus>
        )}
      </div>
      <Button
        variant={isBound ? "outline" : "default"}
        size="sm"
        disabled={readOnly}
        onClick={() => setOpen(true)}
      >
        {isBound ? "管理设备" : "绑定桌面设备"}
      </Button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent>
          <VoiceDeviceBinding device={device} onChange={setDevice} />
        </DialogContent>
      </Dialog>
    </section>
  );
}

/** Where the service for voice devices listens, on this computer. */
const VOICE_SERVICE = "http://127.0.0.1:8787";

async function checkRuntime(signal: AbortSignal) {
  const reply = await fetch(`${VOICE_SERVICE}/v1/voice/devices/health`, { signal });
  if (!reply.ok) throw new Error(`HTTP ${reply.status}`);
  await reply.json();
  return true;
}

interface VoiceDeviceBindingProps {
  device: VoiceDevice;
  onChange(device: VoiceDevice): void;
}

function VoiceDeviceBinding({ device, onChange }: VoiceDeviceBindingProps) {
  const { isBound, wakeWord } = device;
  const { value: isOnline = false, loading } = useLoaded("voice devices", checkRuntime);
  const state = isOnline ? "已连接" : "未连接（可继续查看模拟 UI）";
  return (
    <>
      <DialogHeader>
        <DialogTitle>绑定桌面语音设备</DialogTitle>
        <DialogDescription>
          这是体验预览，不会写入设备或保存到服务器。真实设备将通过数字码完成绑定。
        </DialogDescription>
      </DialogHeader>
      <SpokenStatus className="flex items-center gap-2">
        <Bead
          state={isOnline ? "online" : "offline"}
          className={loading || isOnline ? "" : "bg-bead-warning"}
        />
        Selvan Runtime：{loading ? "检测中…" : state}
      </SpokenStatus>
      <div className="grid gap-1">
        <span className="text-soft-foreground">可用设备</span>
        <Button
          variant="outline"
          aria-pressed={isBound}
          className="h-auto justify-start gap-3 py-2.5 text-left"
          onClick={() => onChange({ ...device, isBound: true })}
        >
          <span className="grid flex-1 gap-1.5">
            {DEVICE}
            <span className="font-normal text-muted-foreground text-xs">
              ESP32-S3 Audio · 模拟在线
            </span>
          </span>
          {isBound && <Check aria-hidden className="text-success" />}
        </Button>
      </div>
      <Field label="唤醒词" hint="真实设备会在绑定后下载对应的唤醒词资产。">
        <Input
          value={wakeWord}
          placeholder="例如：你好Tovrin"
          onValueChange={(typed) => onChange({ ...device, wakeWord: typed })}
        />
      </Field>
      <DialogFooter>
        {isBound && (
          <DialogClose
            render={<Button variant="destructive" size="sm" className="sm:mr-auto" />}
            onClick={() => onChange({ ...device, isBound: false })}
          >
            解除模拟绑定
          </DialogClose>
        )}
        <DialogClose render={<Button variant="outline" size="sm" />}>取消</DialogClose>
        <DialogClose disabled={!isBound || !wakeWord.trim()} render={<Button size="sm" />}>
          完成绑定
        </DialogClose>
      </DialogFooter>
    </>
  );
}
