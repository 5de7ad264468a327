/** Puts the words of an accepted proposal into the page: exact replacements, all of them one undo step. */
import type { PageIntelReplacements } from '#shared/frame/frame-channels.ts';
import { onHostMessage, postToHost } from '../core/frame/host-link.ts';
import { runDocumentTool } from '../editing/paragraphs/document-editor.ts';
import { reportSuggestionsSoon, suggestingAs } from '../editing/review/suggestions.ts';
import { changesAsOneStep } from '../editing/session/text-session.ts';
import { grids, liveCellAt } from '../editing/tables/grid-neighbour.ts';
import { spotRanges } from './intel-spots.ts';
import { replaceQuote } from './replaced-quotes.ts';

export function installIntelEdits(): void {
  onHostMessage('page-intel:replace', ({ req, edits }) => {
    // Declared outside the try, so that a failed run still answers its req, with 0.
    let done = 0;
    try {
      done = applyReplacements(edits);
    } catch (error) {
      console.warn('[page-intel-edits] failed', String(error).slice(0, 120));
    }
    postToHost('page-intel:replaced', { req, done });
  });
}

/** Answers how many were found. What the page writes itself can't be replaced. */
export function applyReplacements(edits: PageIntelReplacements['edits']): number {
  let done = 0;
  changesAsOneStep(LABEL, () =>
    runDocumentTool((host) => {
      // The markup of each block before its first edit. Several edits in one block thus share one
      // entry, and the earliest state is kept.
      const before = new Map<HTMLElement, string>();
      for (const { find, replace } of edits) {
        // Searched anew for each edit, so a later quote is matched against the text as the earlier
        // edits left it.
        const [range] = spotRanges(document, [find]);
        const [first, last] = [range?.startContainer, range?.endContainer].map((node) =>
          host.blockOf(node ?? null),
        );
        // Both ends must lie in the same block: a quote that runs from one paragraph into the next
        // is skipped and not counted.
        if (!range || !first || first !== last || first.closest(COMPUTED)) continue;
        const write = () => {
          if (replaceQuote(range, replace)) done++;
        };
        // Outside of suggesting, a table cell changes through the grid, with write as its
        // callback. It gets no entry in before, so the commit below leaves it out.
        const cell = suggestingAs === null ? liveCellAt(first) : null;
        if (cell) {
          grids.changeCells(cell.closest('table')!, [cell], LABEL, write);
          continue;
        }
        if (!before.has(first)) before.set(first, first.outerHTML);
        write();
      }
      // Joins neighbouring text nodes and drops empty ones. The markup compared below stays the
      // same by it.
      for (const block of before.keys()) block.normalize();
      if (suggestingAs !== null && done) reportSuggestionsSoon();
      host.commit(
        [...before].filter(([el, html]) => el.outerHTML !== html).map(([el, html]) => ({ el, before: html })),
        LABEL,
      );
    }),
  );
  return done;
}

const LABEL = 'Suggested change';
const COMPUTED = '[data-lx-grid-formula], [data-lx-field], nav[data-lx-toc], [data-lx-equation]';
