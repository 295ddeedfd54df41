import { type FormEvent, useState } from "react";
import type { ConnectorCredential } from "@/renderer/client/connectorCredentials";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { Button } from "@/renderer/kit/Button";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { SelectField } from "@/renderer/kit/SelectField";
import { Fact, Section } from "./EditorSection";
import type { PluginShelfAgent } from "./shelf";
import type { PluginShelfAction } from "./shelfActions";

const KEY_PREFIX = "wecom.mcp.";
const domains = ["message", "mail", "doc", "schedule", "meeting", "todo", "disk", "contact"];

interface WecomCredentialProps {
  credential: ConnectorCredential;
  /** The organisation has the skill that goes with it; missing while nobody knows. */
  hasSkill: boolean | undefined;
  agents: PluginShelfAgent[];
  busy: boolean;
  onAction(action: PluginShelfAction): void;
}

/** What a WeCom bot may be used for, and who answers the messages it gets. */
export function WecomCredential(props: WecomCredentialProps) {
  const { credential, hasSkill, agents, busy, onAction } = props;
  const text = getDesktopPagesMessages(useLocale().locale);
  return (
    <>
      <Section title={text.pluginConnectorSkillTitle}>
        {hasSkill !== undefined && (
          <dl>
            <Fact
              label={text.pluginInstalled}
              value={
                hasSkill
                  ? text.pluginConnectorSkillInstalled
                  : text.pluginConnectorSkillNotInstalled
              }
            />
          </dl>
        )}
        <p className="text-muted-foreground">{text.pluginConnectorSkillDesc}</p>
      </Section>
      <CapabilityDomains {...{ credential, busy, onAction }} />
      <InboundAgent {...{ credential, agents, onAction }} />
    </>
  );
}

type DomainsProps = Pick<WecomCredentialProps, "credential" | "busy" | "onAction">;

function CapabilityDomains({ credential, busy, onAction }: DomainsProps) {
  const [capabilityKey, setCapabilityKey] = useState(`${KEY_PREFIX}doc`);
  const [address, setAddress] = useState("");
  const url = address.trim();

  function save(event: FormEvent) {
    event.preventDefault();
    if (!url || busy) return;
    onAction({ type: "save-wecom-material", credentialId: credential.id, capabilityKey, url });
    // It holds a key, which is not to stand on the screen.
    setAddress("");
  }

  return (
    <Section title="配置企业微信能力域">
      <p className="text-muted-foreground">
        将企业微信官方返回的对应 MCP 地址粘贴到这里。每个能力域的授权 Key 独立保存，通常有效 7 天。
      </p>
      <form className="flex flex-wrap items-end gap-2" onSubmit={save}>
        <SelectField
          label="能力域"
          className="w-32"
          value={capabilityKey}
          options={domains.map((domain) => [KEY_PREFIX + domain, domain])}
          onChange={setCapabilityKey}
        />
        <Field label="官方 MCP 地址" className="min-w-48 flex-1">
          <Input
            autoComplete="off"
            placeholder="https://qyapi.weixin.qq.com/mcp/v2/bot/doc?apikey=…"
            value={address}
            onChange={(event) => setAddress(event.target.value)}
          />
        </Field>
        <Button type="submit" busy={busy} disabled={!url}>
          保存能力域
        </Button>
      </form>
      <ul>
        {credential.materials.map(({ capabilityKey, status, expiresAt }) => (
          <li key={capabilityKey} className="flex gap-3">
            <span className="w-28 shrink-0 text-muted-foreground">
              {capabilityKey.replace(KEY_PREFIX, "")}
            </span>
            {status}
            {expiresAt &&
              !Number.isNaN(Date.parse(expiresAt)) &&
              ` · 到期 ${new Date(expiresAt).toLocaleDateString()}`}
          </li>
        ))}
      </ul>
    </Section>
  );
}

/** Stands for nobody, where a choice needs a value. */
const NOBODY = "";

type InboundProps = Pick<WecomCredentialProps, "credential" | "agents" | "onAction">;

function InboundAgent({ credential, agents, onAction }: InboundProps) {
  const choose = (agentId: string) =>
    onAction({
      type: "set-wecom-inbound",
      credentialId: credential.id,
      agentId: agentId || null,
    });
  return (
    <Section title="接待企业微信消息">
      <p className="text-muted-foreground">
        一份企业微信连接只能指定一个数字员工接待入站消息；授权其他数字员工只会开放办公能力，不会让它们抢答。
      </p>
      <SelectField
        label="接待数字员工"
        className="max-w-80"
        value={credential.inboundAgentId ?? NOBODY}
        options={[[NOBODY, "暂不接待"], ...agents.map(({ id, name }) => [id, name] as const)]}
        onChange={choose}
      />
    </Section>
  );
}
