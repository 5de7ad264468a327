/** A few strokes for each kind of element, drawn while it is made. */
import { tkHardenSvg } from '../../core/tool-kit/tool-styles.ts';

/**
 * A kind without strokes of its own gets those of `block`. The table stands further down and is
 * read only when this is called, so a call while the module is still loading would fail. The
 * strokes take the text colour of the place they are put in.
 */
export function sketch(kind: string): SVGSVGElement {
  return drawn(STROKES[kind] ?? STROKES.block!, '0 0 64 50', { stroke: 'currentColor', 'stroke-width': '2' });
}

/**
 * Has a field of 24 by 24 and a fixed colour, unlike the sketches.
 */
export function checkMark(): SVGSVGElement {
  const mark = drawn('<path d="M5 12.8l4.6 4.4L19 7.4"/>', '0 0 24 24', {
    stroke: '#0f766e',
    'stroke-width': '2.4',
  });
  mark.classList.add('lxk-pend-check');
  return mark;
}

/**
 * `paint` is spread last, so it could also replace one of the common attributes. The SVG namespace
 * is needed: a plain `createElement` would give an unknown HTML element that draws nothing.
 */
function drawn(inside: string, viewBox: string, paint: Record<string, string>): SVGSVGElement {
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  const attributes = {
    viewBox,
    fill: 'none',
    'stroke-linecap': 'round',
    'stroke-linejoin': 'round',
    'aria-hidden': 'true',
    ...paint,
  };
  for (const [name, value] of Object.entries(attributes)) svg.setAttribute(name, value);
  svg.innerHTML = inside;
  // With a path length of 1, dashes are measured as a share of the stroke, so a short line and a
  // long one can be drawn by the same rule: an offset of 0.5 is half of either. Only direct
  // children are marked, so a stroke inside a group would be passed by.
  for (const stroke of svg.children) {
    stroke.setAttribute('pathLength', '1');
    stroke.setAttribute('data-draw', '');
  }
  return tkHardenSvg(svg);
}

/** In a field of 64 by 50. */
const STROKES: Record<string, string> = {
  image:
    '<rect x="8" y="7" width="48" height="36" rx="4"/><circle cx="21" cy="19" r="4"/><path d="M9 39l14-12 9 8 10-11 13 13"/>',
  diagram:
    '<rect x="23" y="5" width="18" height="11" rx="2.5"/><path d="M32 16v8M16 33v-9h32v9"/><rect x="7" y="33" width="18" height="11" rx="2.5"/><rect x="39" y="33" width="18" height="11" rx="2.5"/>',
  figure:
    '<path d="M12 6v37h43"/><path d="M16 38c9-1 11-26 20-26s9 16 17 15"/><circle cx="36" cy="12" r="2.6"/>',
  chart: '<path d="M9 6v37h47"/><path d="M19 43V29"/><path d="M31 43V16"/><path d="M43 43V23"/>',
  table:
    '<rect x="8" y="8" width="48" height="34" rx="3"/><path d="M8 19h48"/><path d="M8 31h48"/><path d="M25 8v34"/>',
  video: '<rect x="7" y="9" width="50" height="32" rx="5"/><path d="M28 19l11 6-11 6z"/>',
  quiz: '<path d="M10 13l3.5 3.5L20 9"/><path d="M28 13h26"/><circle cx="15" cy="26" r="4"/><path d="M28 26h22"/><circle cx="15" cy="39" r="4"/><path d="M28 39h25"/>',
  form: '<path d="M9 9h14"/><rect x="9" y="14" width="46" height="10" rx="2.5"/><path d="M9 31h18"/><rect x="9" y="36" width="27" height="9" rx="2.5"/>',
  audio:
    '<path d="M10 21v8"/><path d="M19 14v22"/><path d="M28 8v34"/><path d="M37 17v16"/><path d="M46 11v28"/><path d="M55 21v8"/>',
  simulation:
    '<path d="M26 7h12M28 7v13L14 41a3 3 0 0 0 3 4h30a3 3 0 0 0 3-4L36 20V7"/><path d="M21 32h22"/><circle cx="30" cy="38" r="1.6"/>',
  game: '<path d="M20 14h24c9 0 13 8 13 18 0 9-8 10-12 3l-2-4H21l-2 4c-4 7-12 6-12-3 0-10 4-18 13-18z"/><path d="M21 20v7M17.5 23.5h7"/><circle cx="44" cy="23" r="2"/>',
  block:
    '<rect x="8" y="8" width="48" height="34" rx="5"/><path d="M17 19h18"/><path d="M17 30h30"/><circle cx="41" cy="30" r="3.4"/>',
};
