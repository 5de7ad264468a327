// The looks of played blocks, one for each audience. Every colour has a value for light and one for dark pages and is
// chosen by the lightness of the page's own paper, so that a block also fits a dark page and a coloured slide.

export const AUDIENCES = ['young-children', 'children', 'teens', 'adults'] as const;
export type Audience = (typeof AUDIENCES)[number];

export function audienceOf(value: unknown): Audience {
  const name = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return AUDIENCES.find((audience) => audience === name) ?? 'adults';
}

export function isYoung(spec: { audience: Audience }): boolean {
  return spec.audience === 'young-children';
}

/** On light and on dark pages. */
type Both = readonly [day: number, night: number];

/** A colour of oklch by its lightness and chroma for both, and its hue. */
function tone(lightness: Both, chroma: Both | string, hue: number | string): string {
  const colourfulness = typeof chroma === 'string' ? chroma : either(chroma);
  return `oklch(from var(--lxx-page-paper) ${either(lightness)} ${colourfulness} ${hue})`;
}

/** "l" is the lightness of the paper: the middle value is far beyond one of the ends. */
function either([day, night]: Both): string {
  if (day === night) return String(day);
  return day < night
    ? `clamp(${day}, (0.6 - l) * 1000, ${night})`
    : `clamp(${night}, (l - 0.6) * 1000, ${day})`;
}

interface Look {
  accent: string;
  ground: string;
  surface: string;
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

const ROUND_FONT =
  'ui-rounded, "SF Pro Rounded", "Hiragino Maru Gothic ProN", Nunito, Quicksand, "Varela Round", Inter, system-ui, sans-serif';

/** Declarations for the root of a block. */
export const THEMES: Readonly<Record<Audience, string>> = {
  'young-children': theme({
    accent: tone([0.51, 0.78], [0.24, 0.13], 293),
    ground: tone([0.952, 0.29], [0.068, 0.03], 'calc(88 + clamp(0, (0.6 - l) * 1000, 1) * 210)'),
    surface: tone([0.995, 0.37], [0.01, 0.035], 'calc(88 + clamp(0, (0.6 - l) * 1000, 1) * 210)'),
    toys: ['#ff6b57', '#f7a600', '#1fae66', '#2f93f5', '#a855f7', '#ff6fae'],
    font: ROUND_FONT,
    weight: 700,
    size: 19,
    title: 1.75,
    radius: 1.7,
    button: 3.4,
    depth: 0.28,
  }),
  children: theme({
    accent: tone([0.5, 0.78], [0.19, 0.11], 258),
    ground: tone([0.95, 0.28], [0.032, 0.03], 236),
    surface: tone([0.998, 0.355], [0.004, 0.035], 236),
    toys: ['#f9703e', '#eba400', '#19a97b', '#3d8bff', '#9a63f5', '#ef5da8'],
    font: ROUND_FONT,
    weight: 650,
    size: 17,
    title: 1.5,
    radius: 1.25,
    button: 3,
    depth: 0.2,
  }),
  teens: theme({
    accent: tone([0.5, 0.77], [0.235, 0.13], 281),
    ground: tone([0.968, 0.255], [0.014, 0.022], 285),
    surface: tone([0.999, 0.32], [0.002, 0.026], 285),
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
    accent: `var(--lx-doc-link, var(--lx-slide-accent, ${tone([0.49, 0.78], [0.09, 0.09], 187)}))`,
    ground: tone([0.976, 0.262], 'c', 'h'),
    surface: tone([0.999, 0.325], 'calc(c * 0.7)', 'h'),
    toys: ['#cc5f41', '#b98a1d', '#2f8a64', '#3a76b8', '#7b62b3', '#b3557f'],
    font: 'inherit',
    weight: 550,
    size: 16,
    title: 1.3,
    radius: 0.7,
    button: 2.75,
    depth: 0,
  }),
};

function theme(look: Look): string {
  const properties: Record<string, string> = {
    // Of a strong colour between light and dark only a dark tint is left.
    'page-paper':
      'oklch(from var(--lx-doc-paper, var(--lx-slide-paper, Canvas)) clamp(min(l, 0.25), (l - 0.66) * 1000, max(l, 0.93)) min(c, 0.04) h)',
    ground: look.ground,
    surface: look.surface,
    ink: tone([0.27, 0.94], 'min(c, 0.02)', 'h'),
    soft: tone([0.46, 0.78], 'min(c, 0.02)', 'h'),
    line: 'color-mix(in oklab, var(--lxx-ink) 17%, var(--lxx-ground))',
    accent: look.accent,
    'on-accent': tone([1, 0.2], '0', 0),
    tint: 'color-mix(in oklab, var(--lxx-accent) 14%, var(--lxx-surface))',
    good: tone([0.52, 0.8], [0.13, 0.15], 155),
    'good-tint': tone([0.955, 0.36], [0.045, 0.05], 155),
    bad: tone([0.54, 0.76], [0.19, 0.13], 26),
    'bad-tint': tone([0.955, 0.36], [0.03, 0.06], 26),
    star: '#f7b416',
    font: look.font,
    weight: String(look.weight),
    size: `${look.size}px`,
    title: `${look.title}em`,
    radius: `${look.radius}em`,
    'radius-s': `${Math.round(look.radius * 62) / 100}em`,
    button: `${look.button}em`,
    depth: `${look.depth}em`,
  };
  look.toys.forEach((toy, i) => {
    properties[`toy-${i + 1}`] = toy;
  });
  return Object.entries(properties)
    .map(([name, value]) => `--lxx-${name}: ${value};`)
    .join('\n');
}
