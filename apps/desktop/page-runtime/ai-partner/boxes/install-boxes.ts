/** Boxes that Vyr offers after a heading: it asks for them with the slide in words, and shows what has come so far. */
import type { SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import type { AskMeta, Autocomplete, Boxes, CaretSpot, Offer } from '../asking/state.ts';
import { createPendingElement } from '../pending/placeholder.ts';
import { landAsOneStep } from '../placing/one-step.ts';
import { type BoxContext, boxContext } from './box-context.ts';
import {
  acceptGhostBoxes,
  clearGhostBoxes,
  ghostBoxes,
  ghostsOn,
  showBoxHint,
  showGhostBoxes,
} from './ghost-boxes.ts';
import { gridContext } from './grid-context.ts';

export function installBoxes(partner: Autocomplete): void {
  const { host, state } = partner;
  // Set by boxesFor and read by showReply and accept, so a reply can be shown only after its block
  // was asked about.
  let asked: { block: HTMLElement; context: BoxContext } | null = null;
  // The offer now on the slide, or null. Its count tells how many boxes have already made their
  // entrance.
  let shown: { block: HTMLElement; count: number; offer: Offer } | null = null;

  const boxes: Boxes = {
    boxesFor({ surface, block }: CaretSpot) {
      const context = surface === 'deck' ? boxContext(block) : gridContext(block);
      asked = context && { block, context };
      return context?.ask ?? null;
    },
    showReply({ surface, block }: CaretSpot, reply: string, meta: AskMeta) {
      // A reply is dropped if the question has moved to another block, the block has left the
      // page, or a text suggestion is on screen.
      if (asked?.block !== block || !block.isConnected || state.ghost) return;
      const { context } = asked;
      const made = ghostBoxes(context, reply, elementFor);
      // The new boxes are built before the old ones are cleared, so a reply without a usable box
      // leaves the slide as it is.
      if (!made.length) return;
      clearGhostBoxes(context.slide);
      // A longer answer for the same block carries on the same offer, so it is recorded once and
      // the earlier boxes do not move in again.
      const before = shown?.block === block ? shown : null;
      showGhostBoxes(context, made, before?.count ?? 0);
      showBoxHint(context.slide, made.at(-1)!, partner.ghost.boxKeyHint('toolDialogs.autocomplete.tabToAdd'));
      const offer =
        before?.offer ??
        partner.asking.recorder.offer(
          { boxes: true, ...(meta.forced && { forced: true }) },
          surface,
          meta.askedAt ?? Date.now(),
        );
      shown = { block, count: made.length, offer };
    },
    isShown: () => shown !== null,
    block: () => shown?.block ?? null,
    accept() {
      if (!shown) return;
      partner.asking.recorder.settle(shown.offer, 'accepted');
      // Cleared before the page is changed, so a settle during the step finds nothing to close or
      // remove.
      shown = null;
      const { slide } = asked!.context;
      // They leave as the runtime's own and come back as the page's.
      const offered = ghostsOn(slide);
      for (const box of offered) box.remove();
      // The flag stands while the page is being changed; the finally block takes it back even if
      // the step throws.
      state.applying = true;
      let taken: HTMLElement[] = [];
      try {
        landAsOneStep('Suggestion', () => {
          slide.append(...offered);
          // Looks for the boxes in the document, so they must have been appended first.
          taken = acceptGhostBoxes(document);
          canvas.stackOnTop(taken);
        });
      } finally {
        state.applying = false;
      }
      if (taken.length) host.boxesInserted(taken);
    },
    // Ends an offer that is not taken: it is recorded with its outcome and the boxes are removed.
    // With nothing shown it does nothing.
    settle(outcome, how) {
      if (!shown) return;
      partner.asking.recorder.settle(shown.offer, outcome, how && { how });
      shown = null;
      clearGhostBoxes(document);
    },
  };
  partner.boxes = boxes;
}

/**
 * Makes the pending element for a special line, described by the joined text of its runs. A line
 * without words gives null. The caller must pass a line that has its special part.
 */
function elementFor(line: SuggestionLine): HTMLElement | null {
  const { kind, attrs } = line.special!;
  const description = line.runs
    .map(({ text }) => text)
    .join('')
    .trim();
  if (!description) return null;
  return createPendingElement(
    document,
    { kind, description, dataset: attrs.dataset, source: attrs.source },
    true,
  );
}
