// The looks of played blocks, one for each audience. Each is made of the page's own paper and ink with the theme's
// colours mixed in, so that a block fits a dark page and a coloured slide as well as a white one.

export const AUDIENCES = ['young-children', 'children', 'teens', 'adults'] as const;
export type Audience = (typeof AUDIENCES)[number];

export function audienceOf(value: unknown): Audience {
  const name = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return AUDIENCES.find((audience) => audience === name) ?? 'adults';
}

export function isYoung(spec: { audience: Audience }): boolean {
  return spec.audience === 'young-children';
}

/** Declarations for the root of a block. */
export const THEMES: Readonly<Record<Audience, string>> = {
  'young-children': theme({
    accent: '#7a3ff2',
    ground: ['#ffc940', 20],
    toys: ['#ff6b57', '#ffb800', '#27b36a', '#2f9bff', '#b45cff', '#ff6fae'],
    font: 'var(--lxx-round)',
    weight: 700,
    size: 19,
    title: 1.75,
    radius: 1.7,
    button: 3.4,
    depth: 0.28,
  }),
  children: theme({
    accent: '#1667d9',
    ground: ['#43b4ff', 13],
    toys: ['#ff7a45', '#f5b301', '#19a97b', '#3d8bff', '#9a63f5', '#ef5da8'],
    font: 'var(--lxx-round)',
    weight: 650,
    size: 17,
    title: 1.5,
    radius: 1.25,
    button: 3,
    depth: 0.2,
  }),
  teens: theme({
    accent: '#5b3df5',
    ground: ['#6d5cff', 7],
    toys: ['#ff5c7a', '#f59e0b', '#10a37f', '#2f7df6', '#8b5cf6', '#e14eca'],
    font: 'inherit',
    weight: 600,
    size: 16,
    title: 1.4,
    radius: 0.9,
    button: 2.8,
    depth: 0.12,
  }),
  adults: theme({
    accent: 'var(--lx-doc-link, var(--lx-slide-accent, #0c716b))',
    ground: ['var(--lxx-page-ink)', 3],
    toys: ['#c2573a', '#b98a1d', '#2f8a64', '#3a76b8', '#7b62b3', '#b3557f'],
    font: 'inherit',
    weight: 550,
    size: 16,
    title: 1.3,
    radius: 0.7,
    button: 2.75,
    depth: 0,
  }),
};

interface Look {
  accent: string;
  /** A colour, and how many percent of it the paper takes. */
  ground: [color: string, percent: number];
  /** For things that are told apart by colour. */
  toys: string[];
  font: string;
  weight: number;
  /** Of the text, in pixels; the other sizes are in its em. */
  size: number;
  title: number;
  radius: number;
  button: number;
  /** How far pieces and buttons stand out, as toys do. */
  depth: number;
}

function theme(look: Look): string {
  const [color, percent] = look.ground;
  const ink = (hue: string, share: number) => `color-mix(in oklab, ${hue} ${share}%, var(--lxx-page-ink))`;
  const own = look.accent.startsWith('#');
  const properties: Record<string, string | number> = {
    'page-paper': 'var(--lx-doc-paper, var(--lx-slide-paper, Canvas))',
    'page-ink': 'var(--lx-doc-ink, var(--lx-slide-ink, CanvasText))',
    round:
      'ui-rounded, "SF Pro Rounded", "Hiragino Maru Gothic ProN", Nunito, Quicksand, "Varela Round", Inter, system-ui, sans-serif',
    ground: `color-mix(in oklab, ${color} ${percent}%, var(--lxx-page-paper))`,
    // A little lighter than the ground, by day and by night.
    surface: 'oklch(from var(--lxx-ground) calc(l + 0.05) calc(c * 0.4) h)',
    ink: 'var(--lxx-page-ink)',
    soft: 'color-mix(in oklab, var(--lxx-page-ink) 76%, var(--lxx-page-paper))',
    line: 'color-mix(in oklab, var(--lxx-page-ink) 16%, var(--lxx-ground))',
    accent: own ? ink(look.accent, 86) : look.accent,
    'on-accent': 'var(--lxx-page-paper)',
    tint: 'color-mix(in oklab, var(--lxx-accent) 13%, var(--lxx-ground))',
    good: ink('#0a8a4f', 80),
    'good-tint': 'color-mix(in oklab, #17b26a 16%, var(--lxx-page-paper))',
    bad: ink('#d0342c', 84),
    'bad-tint': 'color-mix(in oklab, #f04438 13%, var(--lxx-page-paper))',
    star: '#f7b416',
    font: look.font,
    weight: look.weight,
    size: `${look.size}px`,
    title: `${look.title}em`,
    radius: `${look.radius}em`,
    'radius-s': `${Math.round(look.radius * 62) / 100}em`,
    button: `${look.button}em`,
    depth: `${look.depth}em`,
    shadow: '0 1px 2px #1018280d, 0 .5em 1.5em #10182812',
  };
  look.toys.forEach((toy, i) => {
    properties[`toy-${i + 1}`] = toy;
  });
  return Object.entries(properties)
    .map(([name, value]) => `--lxx-${name}: ${value};`)
    .join('\n');
}
