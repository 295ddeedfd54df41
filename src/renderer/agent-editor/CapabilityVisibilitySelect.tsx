import { Segment, Segmented } from "@/renderer/kit/Segmented";

/** Who may see and use an agent, from the fewest to all. */
const SCOPES = ["SELF", "SUBJECTS", "ORG"] as const;

const labels = { SELF: "仅创建者", SUBJECTS: "指定主体", ORG: "全组织" };

interface CapabilityVisibilitySelectProps {
  value: string;
  disabled: boolean;
  "aria-labelledby": string;
  onChange(scope: string): void;
}

export function CapabilityVisibilitySelect(props: CapabilityVisibilitySelectProps) {
  const { onChange, ...group } = props;
  return (
    <Segmented {...group} onValueChange={onChange}>
      {SCOPES.map((scope) => (
        <Segment key={scope} value={scope}>
          {labels[scope]}
        </Segment>
      ))}
    </Segmented>
  );
}
