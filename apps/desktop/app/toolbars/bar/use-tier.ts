// How much of a bar fits beside the rest of its row: the first tier that does. It is looked for anew only when the row's
// width changes or the bar holds other tools, so a bar never flickers while somebody writes.
import { type RefObject, useLayoutEffect, useState } from 'react';
import { rowOk } from '../../editor/aids/bar-fit.ts';

/** `tools` names what the bar holds; `last` is the tier that hides the most. */
export function useTier(row: RefObject<HTMLElement | null>, tools: string, last: number): number {
  const [found, setFound] = useState({ tools, tier: 0, width: 0 });
  const tier = found.tools === tools ? found.tier : 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another width is measured anew.
  useLayoutEffect(() => {
    const el = row.current;
    if (!el) return;
    if (tier < last && !rowOk(el)) setFound({ tools, tier: tier + 1, width: el.clientWidth });
    else if (found.tools !== tools) setFound({ tools, tier, width: el.clientWidth });
  }, [row, tools, tier, last, found.tools, found.width]);
  useLayoutEffect(() => {
    const el = row.current;
    if (!el) return;
    const sizes = new ResizeObserver(() => {
      const width = el.clientWidth;
      setFound((now) => (Math.abs(now.width - width) < 1 ? now : { ...now, tier: 0, width }));
    });
    sizes.observe(el);
    return () => sizes.disconnect();
  }, [row]);
  return tier;
}
