// The summon window is as high as what is in it: the panel says how high it would like to be.
import { type RefObject, useEffect } from 'react';

/** Of a recipient grid, what it could still grow by counts, too. */
const SEND_AREA = '[data-send-area]';
const GRID = '[data-recipient-grid]';

/** Reports only what has changed. */
export function useWantedHeight(
  sheet: RefObject<HTMLElement | null>,
  body: RefObject<HTMLElement | null>,
  report: ((height: number) => void) | undefined,
): void {
  useEffect(() => {
    const [outer, inner] = [sheet.current, body.current];
    if (!report || !outer || !inner) return;
    let last = -1;
    const measure = (): void => {
      const height = Math.ceil(wantedHeight(outer, inner));
      if (height === last) return;
      last = height;
      report(height);
    };
    const sizes = new ResizeObserver(measure);
    sizes.observe(outer);
    sizes.observe(inner);
    const content = new MutationObserver(measure);
    content.observe(inner, { childList: true, subtree: true, characterData: true });
    measure();
    return () => {
      sizes.disconnect();
      content.disconnect();
    };
  }, [sheet, body, report]);
}

export function wantedHeight(sheet: HTMLElement, body: HTMLElement): number {
  const area = body.querySelector<HTMLElement>(SEND_AREA);
  const grid = area?.querySelector<HTMLElement>(GRID);
  const most = grid ? Number.parseFloat(getComputedStyle(grid).maxHeight) || Infinity : 0;
  const growth = grid ? Math.max(0, Math.min(grid.scrollHeight, most) - grid.clientHeight) : 0;
  return sheet.getBoundingClientRect().height + overflowOf(body) + growth + (area ? overflowOf(area) : 0);
}

const overflowOf = ({ scrollHeight, clientHeight }: HTMLElement) => Math.max(0, scrollHeight - clientHeight);
