interface Look {
  ground: string;
  shirt: string;
  skin: string;
  hair: string;
  /** Hair behind the head, and in front of it. */
  behind?: string;
  before: string;
  glasses?: true;
  beard?: true;
}

const bob =
  "M11.4 24.4c-1.5-12 1.9-18 8.6-18s10.1 6 8.6 18c-1 1.2-2.6 1.6-4 1.6h-9.2c-1.4 0-3-.4-4-1.6z";
const longHair = "M10.6 31c-1.5-16 1.6-24.7 9.4-24.7S30.9 15 29.4 31z";
const bun = "M20 1.6a4.2 4.2 0 1 1 0 8.4 4.2 4.2 0 0 1 0-8.4z";

const fringe =
  "M13.1 17.6c-.2-6.4 2.7-9.3 6.9-9.3s7.1 2.9 6.9 9.3c-.9-3.4-2.8-4.6-4.7-5.4-1.9 2.3-5.7 3.2-9.1 5.4z";
const parted = "M13 18c-.4-6.9 2.5-9.9 7-9.9s7.4 3 7 9.9c-.8-3.7-3.5-5.5-7-5.7-3.5.2-6.2 2-7 5.7z";
const cropped =
  "M12.9 15.9c-.9-6.4 2.9-9.3 7.1-9.3s8 2.9 7.1 9.3c-.6-2-1.3-3-2.5-3.8-2.9.6-6.3.6-9.2 0-1.2.8-1.9 1.8-2.5 3.8z";
const tousled =
  "M12.7 16.8c-1-6.9 2.8-10.4 7.5-10.4 4.8 0 8 3.3 7.1 10.4-.5-2.7-1.1-3.9-2.2-4.9-3.2 1-7.5.7-10.1-.3-1.2 1.2-1.9 2.7-2.3 5.2z";

const looks: Record<string, Look> = {
  linyue: {
    ground: "#dfe7f5",
    shirt: "#7f95c4",
    skin: "#f3d3bd",
    hair: "#2d2a33",
    behind: bob,
    before: fringe,
  },
  chenmo: {
    ground: "#dcebe4",
    shirt: "#4f8573",
    skin: "#e9bf9f",
    hair: "#1f2326",
    before: cropped,
    glasses: true,
  },
  suqing: {
    ground: "#efe2ee",
    shirt: "#96648f",
    skin: "#f0cbb2",
    hair: "#2a1d1c",
    behind: longHair,
    before: parted,
  },
  tomas: {
    ground: "#f3e4d9",
    shirt: "#b9714a",
    skin: "#d9a27c",
    hair: "#3a2c27",
    before: tousled,
    beard: true,
  },
  amelia: {
    ground: "#f2ecd6",
    shirt: "#a8893a",
    skin: "#f5d9c8",
    hair: "#a4592f",
    behind: bun,
    before: parted,
  },
  hexin: {
    ground: "#dcecf2",
    shirt: "#4c87a0",
    skin: "#eec6a9",
    hair: "#26222b",
    before: tousled,
    glasses: true,
  },
};

/** The portrait of a sample person, 40 units wide; nothing for anybody else. */
export function drawFace(userId: string): string | undefined {
  const look = looks[userId];
  if (!look) return;
  const { ground, shirt, skin, hair } = look;
  const parts = [
    `<rect width="40" height="40" fill="${ground}"/>`,
    look.behind && `<path d="${look.behind}" fill="${hair}"/>`,
    `<path d="M17 22h6v6.2c0 1.6-6 1.6-6 0z" fill="${skin}"/>`,
    '<path d="M17 23.6c1.7 1.7 4.3 1.7 6 0v1.7c-1.7 1.5-4.3 1.5-6 0z" fill="#0000001f"/>',
    `<path d="M5.5 41c.9-9.2 6.6-13.2 11.5-13.7 1.5 1.5 4.5 1.5 6 0 4.9.5 10.6 4.5 11.5 13.7z" fill="${shirt}"/>`,
    `<ellipse cx="20" cy="17.3" rx="6.7" ry="7.6" fill="${skin}"/>`,
    look.beard &&
      `<path d="M13.4 18.6c.6 1.4 1.6 2 3 2h7.2c1.4 0 2.4-.6 3-2-.2 3.9-3 6.6-6.6 6.6s-6.4-2.7-6.6-6.6z" fill="${hair}"/>`,
    `<path d="${look.before}" fill="${hair}"/>`,
    look.glasses &&
      `<g fill="none" stroke="${hair}" stroke-width=".8"><circle cx="17.2" cy="17.7" r="2.1"/><circle cx="22.8" cy="17.7" r="2.1"/><path d="M19.3 17.7h1.4"/></g>`,
  ];
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40">${parts.filter(Boolean).join("")}</svg>`;
}
