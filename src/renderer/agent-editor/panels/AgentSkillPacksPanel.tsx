import { ArrowUp, ChevronRight, Plus, Trash2 } from "lucide-react";
import { useEffect, useId, useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentDirectorySkill,
  installDirectorySkill,
  listDirectorySkills,
  subscribeAgentDocuments,
} from "@/renderer/client/agents/agentDocuments";
import {
  type BuiltinSkillPack,
  installAgentBuiltinSkillPack,
  listAgentBuiltinSkillPacks,
  uninstallAgentBuiltinSkillPack,
  upgradeAgentBuiltinSkillPack,
} from "@/renderer/client/agents/agentSkillPacks";
import {
  ORG_MARKET_PATH,
  ORG_SKILLS_PATH,
  orgSkillPackPath,
} from "@/renderer/client/links/organizationPages";
import { WebLink } from "@/renderer/client/links/WebLink";
import { useLoaded, useRenewed } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { SpokenStatus, Waiting } from "@/renderer/kit/Status";
import { WorkspaceError } from "@/renderer/kit/WorkspacePage";
import { AgentEditEmpty, AgentEditSectionHeading } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { loadMemoryPanelResource, usePanelOrders } from "./panelCalls";
import { SkillBindingRow } from "./SkillBindingRow";
import {
  builtinSkillStatusLabel,
  changedDirectorySkillText,
  changedPackText,
  skillStatusLabel,
  upgradedPackText,
} from "./skillTexts";

const linkClasses = "text-link text-xs hover:underline";

function loadFailure(name: string, error: unknown) {
  return error instanceof Error ? [`${name}：${error.message}`] : [];
}

/** The skills that an agent works by: the organisation's own, and those made of documents. */
export function AgentSkillPacksPanel({ agentId, readOnly }: AgentPanelProps) {
  const packs = useRenewed(
    useLoaded(agentId, () => loadMemoryPanelResource(() => listAgentBuiltinSkillPacks(agentId))),
  );
  const skills = useRenewed(
    useLoaded(agentId, () => loadMemoryPanelResource(() => listDirectorySkills(agentId))),
  );
  useEffect(() => subscribeAgentDocuments(skills.reload), [skills.reload]);
  const packOrders = usePanelOrders(packs.reload);
  const skillOrders = usePanelOrders(skills.reload);
  const [message, setMessage] = useState("");
  const [isOpen, setOpen] = useState(false);
  const list = useId();
  const text = getDesktopShellMessages(useLocale().locale);

  const rootPaths = packs.value?.map(({ rootPath }) => rootPath);
  const ownSkills = skills.value?.filter(({ rootPath }) => !rootPaths?.includes(rootPath));
  const failures = [
    ...loadFailure("平台内置 Skill", packs.error),
    ...loadFailure("目录型 Skill", skills.error),
  ];
  const isLoading = (packs.loading && !packs.value) || (skills.loading && !skills.value);

  function changePack({ slug }: BuiltinSkillPack, installed: boolean) {
    const change = installed ? installAgentBuiltinSkillPack : uninstallAgentBuiltinSkillPack;
    setMessage("");
    void packOrders.order(
      slug,
      installed ? "平台内置能力安装失败" : "岗位技能卸载失败",
      () => change(agentId, slug),
      (now) => {
        setMessage(changedPackText(slug, installed, packs.value ?? [], now));
        packs.put(() => now);
      },
    );
  }

  function upgradePack({ slug }: BuiltinSkillPack) {
    setMessage("");
    void packOrders.order(
      `${slug} upgrade`,
      "岗位技能升级失败",
      () => upgradeAgentBuiltinSkillPack(agentId, slug),
      (now) => {
        setMessage(upgradedPackText(slug, now));
        packs.put(() => now);
      },
    );
  }

  function changeSkill({ entryDocumentId }: AgentDirectorySkill, installed: boolean) {
    setMessage("");
    void skillOrders.order(
      entryDocumentId,
      installed ? "目录型 Skill 安装失败" : "目录型 Skill 卸载失败",
      () => installDirectorySkill(agentId, { entryDocumentId, installed }),
      (now) => {
        setMessage(changedDirectorySkillText(installed, now.documentIds));
        skills.put(() => now.skills);
      },
    );
  }

  return (
    <section className="grid grid-cols-1 gap-3">
      <AgentEditSectionHeading
        title="岗位技能"
        description="安装后按对应方法工作。"
        action={
          <>
            {message ? (
              <SpokenStatus className="rounded-full bg-success/10 px-2 text-success text-xs/5">
                {message}
              </SpokenStatus>
            ) : (
              <>
                <WebLink href={ORG_MARKET_PATH} className={linkClasses}>
                  去市场引入
                </WebLink>
                <WebLink href={ORG_SKILLS_PATH} className={linkClasses}>
                  组织技能树
                </WebLink>
              </>
            )}
            {(packs.value ?? skills.value) && (
              <Button
                variant="ghost"
                size="xs"
                aria-expanded={isOpen}
                aria-controls={list}
                className="-mr-2 aria-expanded:bg-transparent"
                onClick={() => setOpen(!isOpen)}
              >
                {packs.value ? countText(packs.value) : "目录型 Skill"}
                <ChevronRight
                  aria-hidden
                  className={cn("transition-transform", isOpen && "rotate-90")}
                />
              </Button>
            )}
          </>
        }
      />
      <ActionError error={packOrders.error ?? skillOrders.error} />
      {failures.length > 0 && (
        <WorkspaceError
          message={`能力包列表暂时不可用：${failures.join("；")}`}
          retryLabel={text.refresh}
          pending={packs.loading || skills.loading}
          onRetry={() => {
            if (packs.error) void packs.reload();
            if (skills.error) void skills.reload();
          }}
        />
      )}
      {isLoading && failures.length === 0 && <Waiting>加载技能…</Waiting>}
      <div id={list} hidden={!isOpen}>
        {packs.value?.length === 0 && ownSkills?.length === 0 ? (
          <AgentEditEmpty>
            还没有可用技能，
            <WebLink href={ORG_MARKET_PATH} className="text-link hover:underline">
              去市场引入
            </WebLink>
          </AgentEditEmpty>
        ) : (
          <ul className="divide-y overflow-hidden rounded-xl border empty:hidden">
            {packs.value?.map((pack) => (
              <SkillBindingRow
                key={pack.slug}
                title={pack.name}
                status={builtinSkillStatusLabel(pack)}
                description={pack.description}
              >
                {pack.upgradable && (
                  <Button
                    variant="secondary"
                    size="xs"
                    busy={packOrders.isBusy(`${pack.slug} upgrade`)}
                    disabled={readOnly || packOrders.busy}
                    onClick={() => upgradePack(pack)}
                  >
                    <ArrowUp aria-hidden />
                    升级
                  </Button>
                )}
                <WebLink
                  href={orgSkillPackPath(pack.slug)}
                  className={linkClasses}
                  aria-label={`详情 ${pack.name}`}
                >
                  详情
                </WebLink>
                <InstallButton
                  installed={pack.installed}
                  busy={packOrders.isBusy(pack.slug)}
                  disabled={readOnly || packOrders.busy}
                  onChange={(installed) => changePack(pack, installed)}
                />
              </SkillBindingRow>
            ))}
            {ownSkills?.map((skill) => (
              <SkillBindingRow
                key={skill.entryDocumentId}
                title={skill.name}
                status={skillStatusLabel(skill.installed)}
                description={skill.description}
              >
                <InstallButton
                  installed={skill.installed}
                  busy={skillOrders.isBusy(skill.entryDocumentId)}
                  disabled={readOnly || skillOrders.busy}
                  onChange={(installed) => changeSkill(skill, installed)}
                />
              </SkillBindingRow>
            ))}
          </ul>
        )}
      </div>
    </section>
  );
}

function countText(packs: BuiltinSkillPack[]) {
  const installed = packs.filter((pack) => pack.installed).length;
  return installed > 0 ? `已安装 ${installed} / ${packs.length}` : `共 ${packs.length} 个`;
}

interface InstallButtonProps {
  installed: boolean;
  busy: boolean;
  disabled: boolean;
  onChange(installed: boolean): void;
}

function InstallButton({ installed, busy, disabled, onChange }: InstallButtonProps) {
  const Icon = installed ? Trash2 : Plus;
  return (
    <Button
      variant={installed ? "outline" : "default"}
      size="xs"
      {...{ busy, disabled }}
      onClick={() => onChange(!installed)}
    >
      <Icon aria-hidden />
      {installed ? "卸载" : "安装"}
    </Button>
  );
}
