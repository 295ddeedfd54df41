import { Plus } from "lucide-react";
import { useRef, useState } from "react";
import { useLoaded } from "@/renderer/client/loading";
import { Button } from "@/renderer/kit/Button";
import { Field } from "@/renderer/kit/Field";
import { SearchInput } from "@/renderer/kit/Input";
import { useRestingText } from "@/renderer/kit/resting";
import { Waiting } from "@/renderer/kit/Status";
import type { PanelOrders } from "./panelCalls";

const MOST_HITS = 8;

export interface BindingHit {
  id: string;
  title: string;
  slug: string;
}

interface BindingSearchProps {
  label: string;
  placeholder: string;
  search(query: string): Promise<BindingHit[]>;
  /** What is bound already is not offered. */
  boundIds: string[];
  orders: PanelOrders;
  readOnly: boolean;
  /** Why no more can be bound. */
  full?: string | false;
  /** Answers whether it is bound now. */
  onAdd(hit: BindingHit): Promise<boolean>;
}

/** Finds what can be bound to an agent, and binds it. */
export function BindingSearch(props: BindingSearchProps) {
  const { label, placeholder, search, boundIds, orders, readOnly, full, onAdd } = props;
  const [query, setQuery] = useState("");
  const input = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const asked = useRestingText(query.trim());
  const found = useLoaded(asked ? "hits" : null, () => search(asked), asked);
  const known = query && found.error === undefined ? found.value : undefined;
  const hits = known?.filter(({ id }) => !boundIds.includes(id)).slice(0, MOST_HITS) ?? [];
  const isAnswered = known && !found.loading && asked === query.trim();

  async function add(hit: BindingHit) {
    if (!(await onAdd(hit))) return;
    if (list.current?.contains(document.activeElement)) input.current?.focus();
    // Unless something else is looked for by now.
    setQuery((typed) => (typed === query ? "" : typed));
  }

  return (
    <div className="grid grid-cols-1 gap-1">
      <Field label={label} hint={full}>
        <SearchInput
          ref={input}
          value={query}
          placeholder={placeholder}
          disabled={readOnly}
          onValueChange={setQuery}
        />
      </Field>
      {found.loading && <Waiting className="px-3 text-xs/5">搜索中…</Waiting>}
      {isAnswered && hits.length === 0 && (
        <p className="px-3 text-muted-foreground text-xs/5">无结果</p>
      )}
      {hits.length > 0 && (
        <ul ref={list} aria-label={label} className="divide-y rounded-lg border">
          {hits.map((hit) => (
            <li key={hit.id} className="flex min-h-9 items-center gap-2 py-1 pr-2 pl-3">
              <span className="min-w-0 flex-1 truncate" title={hit.title}>
                {hit.title}
              </span>
              <Button
                variant="outline"
                size="xs"
                aria-label={`添加 ${hit.title}`}
                busy={orders.isBusy(hit.id)}
                disabled={readOnly || Boolean(full) || orders.busy}
                onClick={() => add(hit)}
              >
                <Plus aria-hidden />
                添加
              </Button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
