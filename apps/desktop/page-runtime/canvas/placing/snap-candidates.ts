/** The edges and middles of what stands on the screen, for a box that is being sized to meet them. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

export interface SnapCandidate {
  /** In viewport pixels: an x for a vertical line, a y for a horizontal one. */
  value: number;
  el: Element;
  kind: 'edge' | 'center';
}

export interface SnapCandidates {
  horizontals: SnapCandidate[];
  verticals: SnapCandidate[];
}

/** What holds the element, and what it holds, gives no lines. */
export function collectSnapCandidates(moving: Element): SnapCandidates {
  const horizontals: SnapCandidate[] = [];
  const verticals: SnapCandidate[] = [];
  for (const el of document.body.querySelectorAll('*')) {
    if (el.contains(moving) || moving.contains(el)) continue;
    const { left, top, right, bottom, width, height } = el.getBoundingClientRect();
    if (!width || !height || bottom < 0 || top > innerHeight || right < 0 || left > innerWidth) continue;
    if (isOverlayElement(el)) continue;
    horizontals.push(
      { value: top, el, kind: 'edge' },
      { value: bottom, el, kind: 'edge' },
      { value: top + height / 2, el, kind: 'center' },
    );
    verticals.push(
      { value: left, el, kind: 'edge' },
      { value: right, el, kind: 'edge' },
      { value: left + width / 2, el, kind: 'center' },
    );
  }
  return { horizontals, verticals };
}
