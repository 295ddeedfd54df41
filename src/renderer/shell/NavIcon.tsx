import { Blocks, Bot, FileText, History, MessageCirclePlus, Settings } from "lucide-react";

/** The feed's own mark: the three beads of the product's mark, their thread closed into a ring. */
function ColleagueCircle() {
  return (
    <svg
      className="lucide"
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeLinecap="round"
      aria-hidden
    >
      <path d="M18.8 16.4A8.2 8.2 0 1 1 8.4 4.8" />
      <g fill="currentColor" stroke="none">
        <circle cx="12.6" cy="4.1" r="2.2" />
        <circle cx="17.8" cy="6.8" r="2.2" />
        <circle cx="19.9" cy="12.3" r="2.2" />
      </g>
    </svg>
  );
}

const icons = {
  agent: Bot,
  feed: ColleagueCircle,
  docs: FileText,
  plugins: Blocks,
  settings: Settings,
  newChat: MessageCirclePlus,
  history: History,
};

export type NavIconKey = keyof typeof icons;

export function NavIcon({ icon }: { icon: NavIconKey }) {
  const Icon = icons[icon];
  return <Icon aria-hidden />;
}
