/** Shows what Vyr has just changed in the page, on whatever slide that is, and selects what has come for the words that were asked about. */
import { elementsHolding } from '#shared/page/dom/id-marks.ts';
import { containersOf, deckGoTo, ON_STAGE_ATTR, resolveDeckShell } from '../../canvas/deck-shell.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { __asInternal } from '../../core/frame/runtime-chrome.ts';
import { glowChanged } from '../../documents/glow-changed.ts';
import { selectLandedWords } from './asked-words.ts';

const TURNED_AFTER_MS = 450;

export function installLandedEdits(): void {
  onHostMessage('page-edit:landed', (landed) => {
    const given = Array.isArray(landed?.ids) ? landed.ids : [];
    const ids = given.filter((id) => typeof id === 'string').map((id) => id.slice(0, 64));
    const nonce = typeof landed?.nonce === 'string' ? landed.nonce.slice(0, 40) : '';
    if (!ids.length) return;
    selectLandedWords();
    try {
      const glow = () => void glowChanged(document, ids, nonce, bringIntoView);
      if (turnTo(ids)) setTimeout(glow, TURNED_AFTER_MS);
      else glow();
    } catch (error) {
      console.warn('[page-edit-inline] glow failed', String(error).slice(0, 120));
    }
  });
}

/** Goes to the first change when none of them is on stage. */
function turnTo(ids: readonly string[]): boolean {
  const shell = resolveDeckShell();
  if (!shell) return false;
  const containers = containersOf(shell);
  const places = ids
    .flatMap((id) => elementsHolding(document, id))
    .map((el) => containers.findIndex((container) => container.contains(el)));
  const isOffStage = (at: number) => at >= 0 && !containers[at]!.hasAttribute(ON_STAGE_ATTR);
  if (!places.length || !places.every(isOffStage)) return false;
  deckGoTo(places[0]!);
  return true;
}

function bringIntoView(el: Element): void {
  __asInternal(() =>
    el.scrollIntoView({ block: 'center', behavior: prefersReducedMotion() ? 'auto' : 'smooth' }),
  );
}
