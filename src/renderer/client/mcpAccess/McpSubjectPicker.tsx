import { useState } from "react";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { cn } from "@/renderer/kit/classes";
import { SearchInput } from "@/renderer/kit/Input";
import { Label } from "@/renderer/kit/Label";
import { LongList } from "@/renderer/kit/LongList";

/** A longer list can be searched, and begins with those who have been chosen. */
const MOST_TO_LOOK_THROUGH = 50;

/** A member or an agent that can be given access. */
export interface Subject {
  id: string;
  label: string;
}

interface ChecklistProps {
  caption?: string;
  subjects: Subject[];
  emptyMessage: string;
  selectedIds: string[];
  disabled?: boolean;
  onChange(ids: string[]): void;
}

function Checklist(props: ChecklistProps) {
  const { caption, subjects, selectedIds, disabled, onChange } = props;
  const [query, setQuery] = useState("");
  const [chosenBefore] = useState(selectedIds);
  const isLong = subjects.length > MOST_TO_LOOK_THROUGH;
  const words = query.trim().toLowerCase();
  const isFirst = ({ id }: Subject) => isLong && chosenBefore.includes(id);
  const rows = subjects
    .filter(({ label }) => label.toLowerCase().includes(words))
    .sort((one, other) => Number(isFirst(other)) - Number(isFirst(one)));
  const toggle = (id: string, ticked: boolean) => {
    const others = selectedIds.filter((selected) => selected !== id);
    onChange(ticked ? [...others, id] : others);
  };
  return (
    <fieldset className="min-w-0">
      {caption && <legend className="mb-1 text-muted-foreground text-xs">{caption}</legend>}
      {subjects.length === 0 && (
        <p className="py-1 text-muted-foreground text-xs">
          {/* Who has access is not nobody only because nobody can be offered. */}
          {selectedIds.length > 0 ? `已选 ${selectedIds.length}` : props.emptyMessage}
        </p>
      )}
      {isLong && (
        <SearchInput
          type="search"
          className="mb-1"
          aria-label={`搜索${caption ?? "数字员工"}`}
          placeholder="搜索"
          value={query}
          onValueChange={setQuery}
        />
      )}
      {words && rows.length === 0 && <p className="py-1 text-muted-foreground text-xs">无结果</p>}
      <ul className="max-h-44 overflow-y-auto">
        <LongList rows={rows}>
          {({ id, label }) => (
            <li key={id}>
              <Label
                className={cn(
                  "h-7.5 rounded-md px-1.5 font-normal hover:bg-foreground/4",
                  selectedIds.includes(id) && "bg-foreground/4",
                )}
              >
                <Checkbox
                  checked={selectedIds.includes(id)}
                  disabled={disabled}
                  onCheckedChange={(ticked) => toggle(id, ticked)}
                />
                <span className="truncate">{label}</span>
              </Label>
            </li>
          )}
        </LongList>
      </ul>
    </fieldset>
  );
}

interface McpSubjectPickerProps {
  users: Subject[];
  agents: Subject[];
  selectedUserIds: string[];
  selectedAgentIds: string[];
  disabled?: boolean;
  /** Members are offered only beside the agents. */
  layout?: "grid" | "agentsOnly";
  onChange(selected: { userIds: string[]; agentIds: string[] }): void;
}

/** Chooses who gets access to something: members and agents of the organisation. */
export function McpSubjectPicker(props: McpSubjectPickerProps) {
  const { layout = "grid", disabled, onChange } = props;
  const userIds = props.selectedUserIds;
  const agentIds = props.selectedAgentIds;
  const isGrid = layout === "grid";
  const agents = (
    <Checklist
      caption={isGrid ? "数字员工" : undefined}
      subjects={props.agents}
      emptyMessage="暂无数字员工"
      selectedIds={agentIds}
      disabled={disabled}
      onChange={(ids) => onChange({ userIds, agentIds: ids })}
    />
  );
  if (!isGrid) return agents;
  return (
    <div className="grid grid-cols-[repeat(auto-fit,minmax(11rem,1fr))] gap-3">
      <Checklist
        caption="人类成员"
        subjects={props.users}
        emptyMessage="暂无成员"
        selectedIds={userIds}
        disabled={disabled}
        onChange={(ids) => onChange({ userIds: ids, agentIds })}
      />
      {agents}
    </div>
  );
}
