// Diagrams: a drawing of shapes and links that people can go on with. The lines find their way when the drawing is completed.
import { outline, SHAPE_FILL, SHAPE_STROKE } from '#shared/draw/shapes.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { type ElementBuildOptions, PAGE_ACCENT } from './build-options.ts';
import { placeDiagram, SHAPE_OF } from './diagram-placement.ts';
import type { DiagramBox, DiagramSpec } from './diagram-spec.ts';

/**
 * Boxes and lines are placed by placeDiagram, and this turns its places into markup: every box
 * takes its position and size in percent of the drawing, so that the drawing can grow or shrink as
 * one. Labels and caption are escaped here, but keys go into the attributes as they are, which
 * counts on keys of the form that readDiagramSpec makes: small letters, digits and hyphens.
 */
export function buildDiagram(spec: DiagramSpec, { surface, spot }: Partial<ElementBuildOptions> = {}): string {
  const onSlide = surface === 'deck';
  // Only a slide's spot with both sides above zero gives a ratio, which also rules out dividing by
  // zero. Otherwise the placement gets undefined.
  const ratio = onSlide && spot?.w && spot.h ? spot.w / spot.h : undefined;
  const { width, height, textSize, places, sidesOf } = placeDiagram(spec, ratio);
  // The text grows with the drawing: a size of 18 in a width of 900 gives 2cqw, two hundredths of
  // the container's width.
  const size = `font-size:${round((textSize / width) * 100)}cqw`;
  const shapes = spec.boxes.map((box) => {
    const { left, top, width: w, height: h } = places.get(box.key)!;
    const style = `position:absolute;left:${round(left)}%;top:${round(top)}%;width:${round(w)}%;height:${round(h)}%`;
    return (
      `<div data-lx-shape="${SHAPE_OF[box.role]}" data-lx-key="${box.key}" role="group" style="${style}">` +
      `${outlineOf(box)}<div data-lx-shape-text style="${size};color:inherit;font-family:inherit;line-height:1.3">${escapeHtml(box.label)}</div></div>`
    );
  });
  // As strong as the boxes, however tall the drawing is: weights count on one that is 540 pixels high.
  const look = ` data-lx-line-colour="${QUIET}" data-lx-line-weight="${round((1.5 * 540) / height)}"`;
  const links = spec.links.map((link) => {
    const sides = sidesOf(link);
    // Without sides from the placement, the line names just the two boxes that it joins.
    const stated = sides ? ` data-lx-line-from-site="${sides.from}" data-lx-line-to-site="${sides.to}"` : '';
    return `<div data-lx-line data-lx-line-from-el="${link.from}" data-lx-line-to-el="${link.to}"${stated}${look}></div>`;
  });
  // The container type has to stay, because the labels' cqw sizes are measured against this
  // element.
  const canvas = [
    `aspect-ratio:${Math.round(width)}/${Math.round(height)}`,
    'container-type:inline-size;background:none;min-height:0',
    ...(onSlide ? ['flex:1'] : []),
  ];
  const caption = escapeHtml(spec.caption);
  return [
    `<figure data-lx-object${onSlide ? ' style="display:flex;flex-direction:column;height:100%;margin:0;background:none"' : ''}>`,
    `<div data-lx-visual="draw@v1" data-lx-draw style="${canvas.join(';')}">${shapes.join('')}${links.join('')}</div>`,
    caption &&
      `<figcaption data-lx-caption="figure"${onSlide ? ' style="margin-top:.6em;font-size:.7em"' : ''}>${caption}</figcaption>`,
    '</figure>',
  ].join('');
}

const QUIET = 'var(--lx-doc-muted,var(--lx-slide-muted,#7f8893))';

/** In the colours of the page: what begins, ends or decides stands out. */
function outlineOf({ role }: DiagramBox): string {
  // Percent of the accent in the fill. Data has 0, which counts as false below and gives no fill
  // at all.
  const strength = { step: 9, data: 0, decision: 22, start: 26, end: 26 }[role];
  const accent = PAGE_ACCENT;
  const fill = strength ? `color-mix(in srgb,${accent} ${strength}%,transparent)` : 'none';
  return outline(SHAPE_OF[role]).replace(SHAPE_FILL, fill).replace(SHAPE_STROKE, accent);
}

/**
 * Two decimals keep the styles short: 33.3333 becomes 33.33.
 */
function round(value: number): number {
  return Math.round(value * 100) / 100;
}
