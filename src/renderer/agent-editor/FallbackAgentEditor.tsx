import { Link } from "react-router";
import { ActionError } from "@/renderer/client/ActionError";
import {
  attachMcpConnection,
  enableRuntimeAgentSkill,
  updateRuntimeAgentProfile,
} from "@/renderer/client/agents/agents";
import { listMcpConnections } from "@/renderer/client/chats/agentBootstrap";
import { useDraft } from "@/renderer/client/draft";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLoaded } from "@/renderer/client/loading";
import { carryOut } from "@/renderer/client/orders";
import { useAction } from "@/renderer/kit/action";
import { Button, buttonVariants } from "@/renderer/kit/Button";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { cn } from "@/renderer/kit/classes";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { Label } from "@/renderer/kit/Label";
import { Textarea } from "@/renderer/kit/Textarea";
import { toast } from "@/renderer/kit/toast";
import type { AgentFormInitialData } from "./agentRecord";

interface FallbackAgentEditorProps {
  initialData: AgentFormInitialData;
  readOnly: boolean;
}

/** The most needed fields of an agent, for when its editor can't be drawn. */
export function FallbackAgentEditor({ initialData, readOnly }: FallbackAgentEditorProps) {
  const { id, name, description, isEnabled, mcpConnectionIds } = initialData;
  const record = { name, description, isEnabled, mcpConnectionIds, skillSlug: "" };
  const draft = useDraft(`agent profile ${id}`, record);
  const { value, change } = draft;
  const connections = useLoaded(id, listMcpConnections);
  const saving = useAction();

  const save = () =>
    draft.save(async (mine, copy) => {
      const { mcpConnectionIds: _, skillSlug = "", ...profile } = mine<Partial<typeof copy>>({});
      const send = async () => {
        await updateRuntimeAgentProfile(id, profile);
        for (const { id: connectionId } of connections.value ?? []) {
          const attached = copy.mcpConnectionIds.includes(connectionId);
          if (attached === draft.saved.mcpConnectionIds.includes(connectionId)) continue;
          await attachMcpConnection(id, { connectionId, attached });
        }
        if (skillSlug.trim()) await enableRuntimeAgentSkill(id, skillSlug.trim());
      };
      await carryOut(send, send);
      toast.success("已保存");
      return { ...copy, skillSlug: "" };
    });

  function choose(connectionId: string, chosen: boolean) {
    const others = value.mcpConnectionIds.filter((each) => each !== connectionId);
    change({ mcpConnectionIds: chosen ? [...others, connectionId] : others });
  }

  return (
    <form
      className="grid max-w-(--page-column) grid-cols-1 gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        if (!readOnly) void saving.run(save);
      }}
    >
      <h1 className="text-page">{value.name || initialData.slug || id}</h1>
      <Field label="名称">
        <Input
          value={value.name}
          disabled={readOnly}
          onValueChange={(typed) => change({ name: typed })}
        />
      </Field>
      <Field label="简介">
        <Textarea
          value={value.description}
          rows={3}
          disabled={readOnly}
          onChange={({ target }) => change({ description: target.value })}
        />
      </Field>
      <Field label="系统提示词">
        {/* To be read here: only the whole form stores it. */}
        <Textarea value={initialData.systemPrompt} disabled className="max-h-48" />
      </Field>
      <Label className="font-normal">
        <Checkbox
          checked={value.isEnabled}
          disabled={readOnly}
          onCheckedChange={(checked) => change({ isEnabled: checked })}
        />
        已启用
      </Label>
      <LoadedContent of={connections}>
        {connections.value?.length !== 0 && (
          <fieldset className="grid gap-2">
            <legend className="mb-1 text-soft-foreground">MCP 连接</legend>
            {connections.value?.map((connection) => (
              <Label key={connection.id} className="font-normal">
                <Checkbox
                  checked={value.mcpConnectionIds.includes(connection.id)}
                  disabled={readOnly}
                  onCheckedChange={(chosen) => choose(connection.id, chosen)}
                />
                {connection.label}
              </Label>
            ))}
          </fieldset>
        )}
      </LoadedContent>
      <Field label="安装技能（slug）">
        <Input
          value={value.skillSlug}
          placeholder="例如 brainstorming"
          disabled={readOnly}
          onValueChange={(skillSlug) => change({ skillSlug })}
        />
      </Field>
      <ActionError error={saving.error} />
      <div className="flex gap-2">
        <Button type="submit" size="sm" busy={saving.busy} disabled={readOnly}>
          保存
        </Button>
        <Link to="/plugins" className={cn(buttonVariants({ variant: "outline", size: "sm" }))}>
          取消
        </Link>
      </div>
    </form>
  );
}
