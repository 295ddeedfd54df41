import type { BuiltinSkillPack } from "@/renderer/client/agents/agentSkillPacks";

export function builtinSkillStatusLabel({ installed, upgradable, entryMode }: BuiltinSkillPack) {
  if (!installed) return "未安装";
  if (upgradable) return "可升级";
  return entryMode === "local" ? "已本地化" : "已安装";
}

export const skillStatusLabel = (installed: boolean) => (installed ? "已安装" : "未安装");

/** What has become of a pack that the user wanted `installed` or gone. */
export function changedPackText(
  slug: string,
  installed: boolean,
  before: BuiltinSkillPack[],
  after: BuiltinSkillPack[],
) {
  const has = (packs: BuiltinSkillPack[]) =>
    packs.some((pack) => pack.slug === slug && pack.installed);
  if (!installed) return has(after) ? "岗位技能仍显示为已安装" : "已卸载岗位技能";
  if (!has(after)) return "岗位技能安装状态未知";
  return has(before) ? "岗位技能已启用" : "已安装岗位技能";
}

export function upgradedPackText(slug: string, after: BuiltinSkillPack[]) {
  const version = after.find((pack) => pack.slug === slug)?.pinnedVersion;
  return version ? `已升级到 ${version}` : "已升级岗位技能";
}

/** `documentIds` are the documents that the change has concerned. */
export function changedDirectorySkillText(installed: boolean, documentIds: string[]) {
  const isChanged = documentIds.length > 0;
  if (installed) return isChanged ? "已安装目录型 Skill" : "目录型 Skill 已安装";
  return isChanged ? "已卸载目录型 Skill" : "该 Skill 尚未安装";
}
