/** The card at a mistake in the text: how it is mended, and what else can be done about it. The shell hears of the choice. */
import { type ProofIssue, proofIssueId } from '#shared/documents/tool-commands.ts';
import type { ProofChoice } from '#shared/frame/doc-ui-message.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { h, tkButton } from '../../core/tool-kit/tool-elements.ts';
import { openToolPopover, type ToolPopover } from '../../core/tool-kit/tool-popover.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';
import { placeAtText } from '../document-tools/card-place.ts';

/** The issue that the card is open for, by its id. */
export let shownIssue: string | null = null;

/**
 * The variables are cleared by the card's own `onClose`, so nothing is reset here. Without an open
 * card the call does nothing.
 */
export function closeIssueCard(): void {
  card?.close();
}

/** `mend` runs at once when the person accepts: what they type next belongs behind the mended words. */
export function openIssueCard(issue: ProofIssue, range: Range, mend: () => void): void {
  // There is one card at a time. The old one is closed while `card` still points to it, so its
  // `onClose` clears the state before the new card fills it.
  closeIssueCard();
  defineToolCss('issue-card', CSS_TEXT);
  const isSpelling = issue.kind === 'spelling';
  const title = tr(isSpelling ? 'toolDialogs.proof.spelling' : 'toolDialogs.proof.grammar');
  const pop = openToolPopover({
    className: 'lxk-issue',
    overlay: 'issue-card',
    role: 'dialog',
    ariaLabel: title,
    place: (el) => placeAtText(el, range),
    closeOnEscape: true,
    onClose() {
      // A card that has already been replaced must not wipe the state of its successor.
      if (card !== pop) return;
      card = null;
      shownIssue = null;
    },
  });
  // Both variables change together: set here once the card is open, and emptied together in
  // `onClose`.
  card = pop;
  shownIssue = proofIssueId(issue);

  // The order matters: the id is taken first, the card is closed, the words are mended, and only
  // then does the shell hear of it. Apart from `accept`, the choices change nothing here and are
  // only passed on.
  const choose = (action: ProofChoice) => () => {
    const id = proofIssueId(issue);
    closeIssueCard();
    if (action === 'accept') mend();
    postToHost('doc:ui', { proofChip: { action, id } });
  };
  const button = (action: ProofChoice, label: string) =>
    tkButton({ kind: 'ghost', size: 'sm', label, onClick: choose(action) });
  const head = h('div', 'lxk-issue-kind', title);
  head.dataset.kind = isSpelling ? 'spelling' : 'grammar';
  pop.el.append(head);
  // An empty suggestion means that the words should go. It still gets a button, labelled with the
  // words to be removed, which is why the type is tested and not the truth of the value.
  if (typeof issue.suggestion === 'string') {
    const label = issue.suggestion || tr('toolDialogs.proof.remove', { words: issue.original });
    const accept = tkButton({ label, onClick: choose('accept') });
    accept.classList.add('lxk-issue-mend');
    // The suggestion may run right to left while the rest of the card does not, so its own letters
    // decide.
    accept.dir = 'auto';
    pop.el.append(accept);
  }
  if (issue.reason) pop.el.append(h('p', 'lxk-issue-why', issue.reason));
  const more = h('div', 'lxk-issue-more');
  more.append(
    button('ignore', tr('toolDialogs.proof.ignore')),
    button('ignoreAll', tr('toolDialogs.proof.ignoreAll')),
  );
  // Only a misspelt word can be added as a word; a grammar issue has no such button.
  if (isSpelling) more.append(button('addWord', tr('toolDialogs.proof.addWord')));
  more.append(button('openCheck', tr('toolDialogs.proof.openCheck')));
  pop.el.append(more);
  // The card was opened empty, and its size is known only now that everything is in it.
  pop.place();
}

let card: ToolPopover | null = null;

/**
 * The width is capped by the window after zoom: 600px at a zoom of 2 leaves 600 / 2 - 16 = 284px,
 * less than the 340px allowed otherwise. The dot is blue unless the kind is spelling, which turns
 * it red.
 */
const CSS_TEXT = `
.lxk-issue { display: flex; flex-direction: column; gap: 6px; width: max-content; max-width: min(340px, calc(100vw / var(--lx-ui-zoom, 1) - 16px)); padding: 10px; }
.lxk-issue-kind { display: flex; align-items: center; gap: 8px; padding: 0 4px; color: var(--ds-ink-3); font-size: 13px; }
.lxk-issue-kind::before { content: ""; width: 8px; height: 8px; border-radius: 50%; background: #1a73e8; }
.lxk-issue-kind[data-kind="spelling"]::before { background: #d93025; }
.lxk-btn.lxk-issue-mend { justify-content: flex-start; padding: 6px 10px; background: var(--ds-accent-soft); color: var(--ds-accent-strong); font-size: 15px; font-weight: 600; text-align: inherit; white-space: normal; overflow-wrap: anywhere; }
.lxk-issue-why { margin: 0; padding: 0 4px; color: var(--ds-ink-2); font-size: 13px; line-height: 1.45; }
.lxk-issue-more { display: flex; flex-wrap: wrap; gap: 2px; padding-top: 6px; border-top: 1px solid var(--ds-line); }
.lxk-btn.lxk-sm.lxk-ghost { padding: 0 8px; }
`;
