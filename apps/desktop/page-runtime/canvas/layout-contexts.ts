/** Which kind of layout an element stands in, by the contract that its page declares. */
import { getVisualContract, VISUAL_CONTRACT_ATTR } from '#shared/page/format/visual-contracts.ts';
import type { LayoutContext } from '../core/neighbours/canvas.ts';

/** The declared contract's profile and the container around the element. A page's root has none itself. */
export function layoutContextFor(el: Element): LayoutContext | null {
  const parent = el.parentElement;
  const root = parent?.closest<HTMLElement>(`[${VISUAL_CONTRACT_ATTR}]`);
  const contract = getVisualContract(root?.getAttribute(VISUAL_CONTRACT_ATTR));
  if (!parent || !root || !contract) return null;
  const profile = contract.editorProfile;
  return { profile, container: parent.closest<HTMLElement>(profile.container) ?? root };
}

/** The tab around an element of a document. */
export function docContextFor(el: Element): LayoutContext | null {
  const context = layoutContextFor(el);
  return context?.profile.selectionUnit === 'caret' ? context : null;
}
