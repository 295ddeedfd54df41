/** The product's mark: three beads on a thread. */
export function BrandMark() {
  return (
    <svg width={22} height={22} viewBox="0 0 32 32" role="img" aria-label="Zavik Feed">
      <title>Zavik Feed</title>
      <rect width="32" height="32" rx="7" className="fill-foreground" />
      <path d="M16 7v18" className="stroke-(--brand-stroke) stroke-2" strokeLinecap="round" />
      <g className="fill-canvas [&>circle]:[filter:drop-shadow(0_.55px_.45px_#0000003d)]">
        <circle cx="16" cy="10" r="2.25" />
        <circle cx="16" cy="16" r="2.25" />
        <circle cx="16" cy="22" r="2.25" />
      </g>
    </svg>
  );
}
