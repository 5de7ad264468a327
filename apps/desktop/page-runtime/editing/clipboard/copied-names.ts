/**
 * Copies are other elements, and get ids of their own. What one of them names by an id follows when that is copied along:
 * the label leads to the copied field, the arrow joins the copied shapes and has the copied head, the chart shows the copied
 * table.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { rebindCopiedConnectors } from '../../canvas/lines/copied-connectors.ts';
import { rebindCopiedCharts } from '../../charts/copied-charts.ts';
import { freshDomId, getOrAssignElementId, idsNamedBy, nameByNewIds } from '../../core/identity/element-ids.ts';
import { goOnWithin } from '../lists/numbers-going-on.ts';

/** To be called while the copies have the ids of their originals. Answers what to do once they have lost them. */
export function keepNamesWithin(copies: readonly Element[]): () => void {
  const all = copies.flatMap((copy) => [copy, ...copy.querySelectorAll('*')]);
  const known = all.map((element) => ({ element, id: element.id, oldId: elementIdOf(element) ?? '' }));
  return () => {
    const named = new Set(all.flatMap(idsNamedBy));
    const renamed = new Map<string, string>();
    for (const { element, id } of known) {
      const isCopy = id !== '' && document.getElementById(id) !== null;
      // Whatever was cut is still what links and references elsewhere in the document lead to.
      if (!id || (isCopy && !named.has(id))) continue;
      element.id = isCopy ? freshDomId(id) : id;
      renamed.set(id, element.id);
    }
    if (renamed.size) for (const el of all) nameByNewIds(el, renamed);
    const identified = known.filter(({ oldId }) => oldId);
    rebindCopiedConnectors(copies, identified, getOrAssignElementId);
    rebindCopiedCharts(known, getOrAssignElementId);
    goOnWithin(identified);
  };
}
