// What Vyr plans to write, before she writes it: a person puts it right, or lets her begin.
import { Plus } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import type { Draft, DraftAnswer } from '#shared/service/draft.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import {
  addSection,
  answerOf,
  type BoardState,
  counts,
  editPage,
  editSection,
  mergeDrafted,
  moveSection,
  NO_DRAFT,
  removeSection,
  setItems,
} from './board-model.ts';
import { AutoText } from './item-text.tsx';
import { PartList } from './part-list.tsx';
import './draft-board.css';

/**
 * Shows the planned pages as a row of buttons, lets a person edit the chosen one, and hands back
 * the answer. The edits live in one `board` state, which starts from `before` merged with the
 * drafted pages; the edit handlers run the newest board through a function of the board model and
 * store what it returns. Pages that arrive later are merged into that same state, and the parent
 * hears of each board through `onChange`. A page with `instructions` gets a single text field in
 * place of the list of parts. Confirming stays disabled until the draft is complete.
 */
export function DraftBoard({
  draft,
  before = NO_DRAFT,
  isBusy = false,
  onChange,
  onAnswer,
}: {
  draft: Draft;
  /** What the person has changed in it already. */
  before?: BoardState;
  /** The answer is on its way. */
  isBusy?: boolean;
  /**
   * Called after the first render too, with the merged board, so a call does not mean that the
   * person has edited something.
   */
  onChange?(board: BoardState): void;
  onAnswer(answer: DraftAnswer): void;
}): ReactNode {
  const { t } = useTranslation();
  const [board, setBoard] = useState(() => mergeDrafted(before, draft.pages));
  const [shown, setShown] = useState<string | null>(null);
  // Merges into the board as it is now, not into `before`, so edits made while the plan still
  // grows go into the merge. It runs again when `draft.pages` is another array, whatever else in
  // the draft has changed.
  useEffect(() => setBoard((now) => mergeDrafted(now, draft.pages)), [draft.pages]);
  // Reads the newest `onChange` without depending on it: a parent that passes a new function at
  // each render is not told the same board again.
  const tell = useEffectEvent(() => onChange?.(board));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each board is told once.
  useEffect(() => tell(), [board]);
  // Before any page is pressed, or when the pressed path is no longer on the board, the first page
  // shows. With no pages yet this is undefined, and the body is left out.
  const page = board.pages.find(({ path }) => path === shown) ?? board.pages[0];
  const { parts, pictures } = counts(board);
  // Worked out anew from the board at each render. The same value picks the button's words and
  // goes to `onAnswer`, so an answer that holds `approve` is the one sent under the approving
  // label.
  const answer = answerOf(board);
  return (
    <section className="dbd" aria-label={t('draft.title')} data-testid="draft-board">
      <nav className="dbd-pages" aria-label={t('draft.pages')}>
        {board.pages.map(({ path, title, label }) => (
          <button
            key={path}
            type="button"
            className="dbd-page"
            aria-current={path === page?.path ? 'page' : undefined}
            onClick={() => setShown(path)}
          >
            <span className="dbd-page-t">{label ?? title}</span>
          </button>
        ))}
        {draft.upcoming.map((u, at) => (
          <UpcomingPill key={at} u={u} />
        ))}
      </nav>
      {page && (
        <div className="dbd-body">
          <h2>{page.title}</h2>
          {page.instructions === undefined ? (
            <>
              <PartList
                key={page.path}
                sections={page.sections}
                onMove={(from, to) => setBoard((now) => moveSection(now, page.path, from, to))}
                onEdit={(key, change) => setBoard((now) => editSection(now, page.path, key, change))}
                onItems={(key, items) => setBoard((now) => setItems(now, page.path, key, items))}
                onRemove={(key) => setBoard((now) => removeSection(now, page.path, key))}
              />
              <Button
                testId="draft-add"
                onClick={() => setBoard((now) => addSection(now, page.path, page.sections.length - 1).state)}
              >
                <Plus size={16} aria-hidden="true" />
                {t('draft.add')}
              </Button>
            </>
          ) : (
            <AutoText
              value={page.instructions}
              label={t('draft.instructions')}
              onChange={(instructions) => setBoard((now) => editPage(now, page.path, { instructions }))}
            />
          )}
          <AutoText
            value={page.note}
            placeholder={t('draft.note')}
            onChange={(note) => setBoard((now) => editPage(now, page.path, { note }))}
          />
        </div>
      )}
      <footer className="dbd-dock gs-dock-float">
        <p>{t('draft.counts', { pages: board.pages.length, parts, pictures })}</p>
        <Button
          look="primary"
          testId="draft-confirm"
          disabled={!draft.complete}
          busy={isBusy}
          onClick={() => onAnswer(answer)}
        >
          {'approve' in answer ? t('draft.approve') : t('draft.confirm')}
        </Button>
      </footer>
    </section>
  );
}

/** A page that is still being planned. */
export function UpcomingPill({ u }: { u: { title?: string } }): ReactNode {
  // Hidden from assistive technology, as it cannot be pressed. Without a title the placeholder bar
  // stands alone.
  return (
    <span className="dbd-page dbd-page-sk" aria-hidden="true" data-testid="draft-page-upcoming">
      {u.title && <span className="dbd-page-t">{u.title}</span>}
      <span className={u.title ? 'ds-skel dbd-page-nsk' : 'ds-skel dbd-page-nsk is-alone'} />
    </span>
  );
}
