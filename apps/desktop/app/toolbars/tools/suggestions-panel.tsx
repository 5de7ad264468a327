// All suggestions in the open document, to be taken or turned down one by one or together.
import { type ReactNode, useEffect, useState } from 'react';
import type { SuggestionRow } from '#shared/documents/suggestion-marks.ts';
import type { SuggestionChoice } from '#shared/documents/tool-commands.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { onDocUi } from '../../editor/reports/frame-reports.ts';
import { pageState } from '../../editor/reports/page-state.ts';
import { returnKeyboard } from '../../editor/view/keyboard-return.ts';
import type { DocumentToolProps } from './document-tools.tsx';
import { ToolPanel } from './tool-panel.tsx';

/**
 * The list is the page's: the panel asks for it, shows what is reported and sends answers back,
 * without removing a row by itself. A row goes only when the page reports a new list.
 */
export function SuggestionsPanel({ page, onClose }: DocumentToolProps): ReactNode {
  const { t, locale } = useTranslation();
  // Null means that the page hasn't answered yet. Only a reported empty list shows the words for
  // no suggestions.
  const [rows, setRows] = useState<readonly SuggestionRow[] | null>(null);
  /** Whoever works by key does the same with the next one, and never with all of them unasked. */
  const [next, setNext] = useState({ row: 0, accept: true });
  const commands = useStore(pageState, (now) => now.commands);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they come with the page.
  useEffect(() => {
    // Listening starts before the question is sent, so that the answer can't be missed. Reports
    // about other things carry no `suggestions` and leave the rows alone.
    const end = onDocUi(({ suggestions }) => suggestions && setRows(suggestions));
    send('docSuggestions');
    return end;
    // A page that is still loading is asked once it is there.
  }, [commands]);
  // An empty `ids` stands for all suggestions, as the two buttons for all send it. A caller that
  // means certain ones must not pass an empty list.
  const resolve = (ids: string[], accept: boolean) =>
    send('docResolveSuggestions', JSON.stringify({ ids, accept } satisfies SuggestionChoice));
  // Remembers the position, not the id: the answered row disappears, and the next suggestion takes
  // its place in the list.
  const answer = (row: number, accept: boolean) => {
    setNext({ row, accept });
    resolve([rows![row]!.id], accept);
  };
  // Marks one button of the list for the keyboard. The row is capped at the last one: after row 2
  // of three is answered, two are left, and min(2, 1) gives row 1. The empty string sets the
  // attribute, while undefined leaves it out.
  const hasKeyboard = (row: number, accept: boolean) =>
    row === Math.min(next.row, rows!.length - 1) && accept === next.accept ? '' : undefined;
  // Made once for each render and shared by the rows, as building a formatter costs far more than
  // using it.
  const when = new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short' });
  return (
    <ToolPanel
      title={t('tools.suggestions')}
      testId="suggestions-panel"
      state={String(rows?.map(({ id }) => id))}
      onClose={onClose}
    >
      {rows?.length === 0 && <p className="tlp-empty">{t('tools.noSuggestions')}</p>}
      {rows !== null && rows.length > 1 && page.canEdit && (
        <div className="tlp-acts">
          <Button look="outline" onClick={() => resolve([], true)}>
            {t('tools.acceptAll')}
          </Button>
          <Button onClick={() => resolve([], false)}>{t('tools.rejectAll')}</Button>
        </div>
      )}
      <ul className="tlp-rows">
        {rows?.map((row, at) => (
          <li key={row.id} className="tlp-row" data-testid="suggestion">
            <p>
              {row.kind !== 'ins' && <del>{row.kind === 'del' ? row.text : row.replaced}</del>}{' '}
              {row.kind !== 'del' && <ins>{row.text}</ins>}
            </p>
            <small>{[row.by, shownTime(row.at, when)].filter(Boolean).join(', ')}</small>
            <div className="tlp-acts">
              {page.canEdit && (
                <>
                  <Button
                    look="outline"
                    data-autofocus={hasKeyboard(at, true)}
                    onClick={() => answer(at, true)}
                  >
                    {t('tools.accept')}
                  </Button>
                  <Button data-autofocus={hasKeyboard(at, false)} onClick={() => answer(at, false)}>
                    {t('tools.reject')}
                  </Button>
                </>
              )}
              <Button
                onClick={() => {
                  // Unlike an answer, this leads into the document, so the keyboard goes back
                  // there once the page has been told which suggestion to show.
                  send('docRevealSuggestion', row.id);
                  returnKeyboard();
                }}
              >
                {t('tools.show')}
              </Button>
            </div>
          </li>
        ))}
      </ul>
    </ToolPanel>
  );
}

/** Whoever works by key goes on with the next suggestion, in the panel. */
function send(command: CommandName, value?: string): void {
  // `value` is left out altogether when there is none, rather than sent as undefined.
  toEditorFrame('toolbar:action', value === undefined ? { command } : { command, value });
}

/**
 * Formatting an invalid time would throw and take the panel down with it. The empty string is
 * dropped by the `filter` at the caller, so such a row shows just the name, with no stray comma.
 */
function shownTime(at: string, format: Intl.DateTimeFormat): string {
  const time = Date.parse(at);
  return Number.isNaN(time) ? '' : format.format(time);
}
