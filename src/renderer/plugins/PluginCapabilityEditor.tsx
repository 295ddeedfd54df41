import { useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { Badge } from "@/renderer/kit/Badge";
import { Tab, TabPanel, Tabs, TabsList } from "@/renderer/kit/Tabs";
import { AgentBindings, attachedSummary, useAgentBindings } from "./AgentBindings";
import { Fact, Section } from "./EditorSection";
import { ItemLead } from "./ItemLead";
import { factsOf, pluginThinDetailTags } from "./itemFacts";
import { PrimaryButton } from "./PrimaryButton";
import { resolvePluginThinPrimary } from "./shelfActions";
import { humanPluginSlug, type PluginShelfItem } from "./shelfItems";
import { parseSkillPack } from "./skillPack";
import type { PluginShelfState } from "./usePluginShelf";
import { WecomAuthorization } from "./WecomAuthorization";
import { WecomCredential } from "./WecomCredential";

interface PluginCapabilityEditorProps {
  item: PluginShelfItem;
  shelf: PluginShelfState;
}

/** One item of the shelf: what it is, its next step, and which agents may use it. */
export function PluginCapabilityEditor({ item, shelf }: PluginCapabilityEditorProps) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const { kind, slug, credential, installed } = item;
  const { agents, packs, sections, runAction: onAction } = shelf;
  const busy = shelf.isBusy(item);
  const hasPack = kind !== "connection" || credential !== undefined;
  const pack = hasPack && packs ? parseSkillPack(packs, slug) : null;
  const [tab, setTab] = useState("about");
  const bindings = useAgentBindings(item, agents, tab === "agents");
  const primary = resolvePluginThinPrimary(item);
  const description = item.description || pack?.description;
  const aboutTitle =
    kind === "connection" ? text.pluginConnectionMetaTitle : text.pluginSkillMetaTitle;

  return (
    <div className="grid items-start gap-x-10 gap-y-5 min-[721px]:grid-cols-[minmax(0,1fr)_minmax(0,2fr)]">
      <div className="grid justify-items-start gap-3">
        <ItemLead item={item} size="large" />
        <div>
          <h1 className="wrap-anywhere text-page">{item.title}</h1>
          <p className="wrap-anywhere text-muted-foreground">{humanPluginSlug(slug)}</p>
        </div>
        {description && <p className="wrap-anywhere text-soft-foreground">{description}</p>}
        <div className="flex flex-wrap gap-1.5">
          {pluginThinDetailTags(item, text).map((tag) => (
            <Badge key={tag}>{tag}</Badge>
          ))}
        </div>
        {primary !== "auth-wecom" && <PrimaryButton item={item} busy={busy} onAction={onAction} />}
      </div>
      <Tabs value={tab} onValueChange={setTab}>
        <div className="mb-4 border-b">
          <TabsList variant="line" aria-label={item.title}>
            <Tab value="about">{aboutTitle}</Tab>
            {installed && (
              <Tab value="agents">
                {text.pluginBindAgentsTitle}
                <span className="ml-2 text-muted-foreground text-xs">
                  {attachedSummary(bindings, text)}
                </span>
              </Tab>
            )}
          </TabsList>
        </div>
        <TabPanel value="about" className="grid gap-6">
          {primary === "auth-wecom" && <WecomAuthorization busy={busy} onAction={onAction} />}
          <Section title={aboutTitle}>
            <dl className="grid gap-2">
              {factsOf(item, pack, text).map(([label, value]) => (
                <Fact key={label} label={label} value={value} />
              ))}
            </dl>
          </Section>
          {credential && (
            <WecomCredential
              credential={credential}
              hasSkill={packs && pack !== null}
              agents={agents ?? []}
              {...{ busy, onAction }}
            />
          )}
          {pack && pack.nodes.length > 0 && (
            <Section title={text.pluginSkillFilesTitle}>
              <ul className="grid gap-1">
                {pack.nodes.map(({ id, path, role, mode }) => (
                  <li key={id} className="flex gap-3">
                    <code className="wrap-anywhere min-w-0 flex-1">{path}</code>
                    <span className="shrink-0 text-muted-foreground">
                      {role === "entry" && text.pluginFileEntry}
                      {role !== "entry" &&
                        (mode === "local" ? text.pluginFileLocal : text.pluginFileRef)}
                    </span>
                  </li>
                ))}
              </ul>
            </Section>
          )}
        </TabPanel>
        {installed && (
          <TabPanel value="agents" keepMounted>
            <AgentBindings bindings={bindings} agents={sections.workers} disabled={busy} />
          </TabPanel>
        )}
      </Tabs>
    </div>
  );
}
