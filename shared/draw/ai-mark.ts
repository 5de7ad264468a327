// Vyr's mark: a rounded tile with two leaning eyes. Screens draw it as a component, tools in a document frame as markup.

export interface AiMarkOptions {
  /** Width and height in pixels. */
  size?: number;
  state?: 'idle' | 'working';
  /** "current": the tile takes the text colour. */
  tone?: 'current' | 'brand';
  color?: string;
  eye?: string;
  /** Further inline declarations. */
  style?: string;
}

export interface AiMarkEye {
  cx: number;
  cy: number;
  w: number;
  h: number;
  /** In degrees about the eye's centre. */
  lean: number;
}

export const AI_MARK_BRAND = '#0c716b';
export const AI_MARK_TILE = { x: 1.5, y: 1.5, w: 17, h: 17, r: 5.6 };
export const AI_MARK_EYES: readonly AiMarkEye[] = [
  { cx: 7.3, cy: 10, w: 2.2, h: 5, lean: 10 },
  { cx: 12.7, cy: 10, w: 2.2, h: 5, lean: 10 },
];
export const AI_MARK_STYLE_ID = 'lx-ai-mark-css';
/** On an idle mark while it blinks. With an animation, the browser would draw the window for each of its steps. */
export const AI_MARK_BLINKS_ATTR = 'data-aim-blinks';

export const AI_MARK_CSS = `
.aim{display:inline-block;flex:none;vertical-align:-0.18em}
.aim-tile{fill:currentColor}
.aim[data-tone="brand"] .aim-tile{fill:${AI_MARK_BRAND}}
.aim-eye{fill:var(--aim-eye,#fff);transform-box:fill-box;transform-origin:center}
@media (prefers-reduced-motion:no-preference){
.aim[data-state="idle"][${AI_MARK_BLINKS_ATTR}] .aim-eye{transform:scaleY(.15)}
.aim[data-state="working"] .aim-look{animation:aim-look 2.4s var(--aim-delay,0s) ease-in-out infinite}
}
@keyframes aim-look{0%,100%{transform:translateX(-1.6px)}50%{transform:translateX(1.6px)}}
`;

/** A rectangle of one eye, as numbers. */
export function eyeBox({ cx, cy, w, h }: AiMarkEye): { x: number; y: number; rx: number } {
  return { x: cx - w / 2, y: cy - h / 2, rx: w / 2 };
}

/** The whole mark as markup. It is coloured without its stylesheet, and moves only where that is. */
export function aiMarkSvg(options: AiMarkOptions = {}): string {
  const { size = 16, state = 'idle', tone = 'current', color, eye, style } = options;
  const declarations = [
    color && `color:${color}`,
    eye && `--aim-eye:${eye}`,
    `--aim-delay:${aiMarkDelay()}`,
    style,
  ].filter(Boolean);
  const tile = tone === 'brand' ? AI_MARK_BRAND : 'currentColor';
  return (
    `<svg class="aim" data-state="${state}" data-tone="${tone}" width="${size}" height="${size}" ` +
    `viewBox="0 0 20 20" aria-hidden="true" focusable="false" style="${declarations.join(';')}">` +
    `${aiMarkInner(tile, eye ?? '#fff')}</svg>`
  );
}

function aiMarkInner(tileFill: string, eyeFill: string): string {
  const { x, y, w, h, r } = AI_MARK_TILE;
  const eyes = AI_MARK_EYES.map((eye) => {
    const box = eyeBox(eye);
    return (
      `<g transform="rotate(${eye.lean} ${eye.cx} ${eye.cy})"><rect class="aim-eye" x="${box.x.toFixed(2)}" ` +
      `y="${box.y.toFixed(2)}" width="${eye.w}" height="${eye.h}" rx="${box.rx.toFixed(2)}" fill="${eyeFill}"/></g>`
    );
  });
  return (
    `<rect class="aim-tile" x="${x}" y="${y}" width="${w}" height="${h}" rx="${r}" fill="${tileFill}"/>` +
    `<g class="aim-look">${eyes.join('')}</g>`
  );
}

/** Marks that stand side by side don't blink as one. */
export function aiMarkDelay(): string {
  return `${(Math.random() * 0.6).toFixed(2)}s`;
}
