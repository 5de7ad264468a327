// Writes a pose into the markup of a mark. What hasn't changed since the last frame isn't written again, and all of it
// can be taken back.

import { type FacePose, GAZE_X, GAZE_Y } from './pose.ts';
import { PROP_KINDS, type PropFrame, type PropKind, sparkAngles } from './props.ts';

export interface FaceDrawing {
  apply(pose: FacePose): void;
  /** Without a frame the prop is hidden. */
  drawProp(kind: PropKind, frame: PropFrame | null, seed: number): void;
  /** Gives the markup back to the stylesheet. */
  clear(): void;
}

type Styled = HTMLElement | SVGElement;
type Property = 'transform' | 'opacity' | 'strokeDashoffset';

/** An eye's own outward lean, in degrees. */
const EYE_LEAN = 7;

/**
 * Looks up the face's parts and the props once, so the markup has to be there before and keep its
 * elements while the drawing is in use. Wraps, eyes and arcs belong together by index, the left
 * one first.
 */
export function faceDrawing(root: HTMLElement, size: number): FaceDrawing {
  const all = (selector: string) => [...root.querySelectorAll<SVGElement>(selector)];
  const gaze = all('.zam-gaze');
  const smile = all('.zam-smile');
  const wraps = all('.zam-eye-wrap');
  const eyes = all('.zam-eye');
  const arcs = all('.zam-smile path');
  const props = Object.fromEntries(PROP_KINDS.map((kind) => [kind, all(`[data-prop="${kind}"]`)[0]]));
  // The last value under each key. `set` compares with it to skip needless writes, and `clear`
  // learns from it what to undo, so a key must stand for one element and one property only.
  const written = new Map<string, { element: Styled; property: Property | 'd'; value: string }>();

  function set(key: string, element: Styled | undefined, property: Property | 'd', value: string) {
    if (!element || written.get(key)?.value === value) return;
    written.set(key, { element, property, value });
    if (property === 'd') element.setAttribute('d', value);
    else element.style[property] = value;
  }

  function apply(pose: FacePose) {
    // The root is moved in CSS pixels, while poses count in the 32 units of the drawing: at size
    // 72 a bob of 2 becomes 4.5 px. Parts inside the SVG are scaled by its view box and need no
    // factor.
    const k = size / 32;
    const { gx, gy, bob, tilt, squash, smile: smiling, wink, spread } = pose;
    const grown = `${figure(1 + 0.07 * squash)}, ${figure(1 - 0.09 * squash)}`;
    const root_ = `translate(0px, ${figure(bob * k)}px) rotate(${figure(tilt)}deg) scale(${grown})`;
    set('root', root, 'transform', root_);
    const look = `translate(${figure(gx * GAZE_X)}px, ${figure(gy * GAZE_Y)}px)`;
    set('gaze', gaze[0], 'transform', look);
    set('smile', smile[0], 'transform', look);
    // Eyes shut as the smile grows: 0.2 leaves them 0.53 open, 0.4 and more 0.06. They fade out
    // between 0.22 and 0.38, while the arcs begin at 0.3 and are complete at 0.75, so one passes
    // into the other.
    const closed = 1 - 0.94 * Math.min(1, smiling / 0.4);
    const seen = figure(1 - share((smiling - 0.22) / 0.16));
    for (const [i, eye] of eyes.entries()) {
      const side = i ? 1 : -1;
      // A positive wink shuts the left eye and a negative one the right: with `wink` at 1, the
      // left factor is 0 and the right stays 1. The floor of 0.04 keeps a slit instead of nothing.
      const open = Math.max(0.04, pose.open * closed * (1 - Math.max(0, -side * wink)));
      const lean = figure(side * (EYE_LEAN + pose.lean));
      set(
        `wrap${i}`,
        wraps[i],
        'transform',
        `translate(${figure(side * spread * 1.1)}px, 0px) rotate(${lean}deg)`,
      );
      set(`eye${i}`, eye, 'transform', `scale(${figure(pose.width)}, ${figure(open)})`);
      set(`seen${i}`, eye, 'opacity', seen);
    }
    const drawn = share((smiling - 0.3) / 0.45);
    for (const [i, arc] of arcs.entries()) setDrawn(`arc${i}`, arc, drawn);
  }

  /** A stroke that stands in part; without any of it, its round end would stay as a dot. */
  function setDrawn(key: string, stroke: Styled | undefined, drawn: number) {
    set(`${key} seen`, stroke, 'opacity', drawn > 0 ? '1' : '0');
    set(key, stroke, 'strokeDashoffset', figure(1 - drawn));
  }

  function drawProp(kind: PropKind, frame: PropFrame | null, seed: number) {
    const prop = props[kind];
    if (!prop) return;
    set(kind, prop, 'opacity', frame ? figure(frame.opacity) : '0');
    // A hidden prop keeps its last place and shape; only its opacity changes.
    if (!frame) return;
    const { x, y, rot, scale, line, draw = 0, nib, blocks, rays } = frame;
    const place = `translate(${figure(x)}px, ${figure(y)}px) rotate(${figure(rot)}deg) scale(${figure(scale)})`;
    set(`${kind} place`, prop, 'transform', place);
    const part = (selector: string) => prop.querySelector<SVGElement>(selector) ?? undefined;
    if (line) {
      set('line', part('.zam-pen-line'), 'd', line);
      setDrawn('line drawn', part('.zam-pen-line'), draw);
    }
    if (nib) set('nib', part('.zam-pen-nib'), 'transform', `translate(${figure(nib.x)}px, ${figure(nib.y)}px)`);
    if (blocks !== undefined)
      for (const block of prop.querySelectorAll<SVGElement>('[data-block]')) {
        const number = Number(block.dataset.block);
        // `blocks` counts with a fraction: at 2.4, blocks 0 and 1 stand whole, block 2 is drawn to
        // 0.4 and block 3 is hidden.
        setDrawn(`${kind} block${number}`, block, share(blocks - number));
      }
    if (kind === 'query') {
      setDrawn('hook', part('.zam-query-hook'), draw);
      // The dot follows only when the hook is nearly complete.
      set('dot', part('.zam-query-dot'), 'opacity', draw > 0.95 ? '1' : '0');
    }
    if (rays) drawRays(prop, rays, seed);
  }

  function drawRays(prop: SVGElement, rays: number[], seed: number) {
    const angles = sparkAngles(seed);
    for (const [i, ray] of prop.querySelectorAll('path').entries()) {
      const v = rays[i] ?? 0;
      // Rays start around the point 31, 1, near the upper right corner of the 32-unit box.
      const at = (radius: number) =>
        `${figure(31 + radius * Math.cos(angles[i]!))} ${figure(1 + radius * Math.sin(angles[i]!))}`;
      // A ray moves outward as it grows: at 0.5 it reaches from 2.9 to 5.0, at 1 from 3.6 to 7.8.
      const inner = 2.2 + 1.4 * v;
      set(`ray${i}`, ray, 'd', `M${at(inner)}L${at(inner + 4.2 * v)}`);
      set(`ray${i} seen`, ray, 'opacity', v > 0.02 ? '1' : '0');
    }
  }

  function clear() {
    // An empty value removes the inline style, so the stylesheet applies again. `d` is an
    // attribute and keeps its last path. Forgetting the values afterwards makes the next `apply`
    // write everything anew.
    for (const { element, property } of written.values()) if (property !== 'd') element.style[property] = '';
    written.clear();
  }

  return { apply, drawProp, clear };
}

function share(part: number): number {
  // Limits a share to 0 to 1, so callers may pass values from before a phase begins or after it
  // ends.
  return Math.min(1, Math.max(0, part));
}

function figure(value: number): string {
  // Three decimals let tiny changes compare as equal in `set`. Values near zero become a plain
  // `0`, as `toFixed` would give `-0.000` for -0.0001 and count as a change.
  return Math.abs(value) < 0.0005 ? '0' : value.toFixed(3);
}
