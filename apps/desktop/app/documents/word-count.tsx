// How much there is in the document that is open: all of it in a dialog, and the words in the corner of the page while
// somebody writes who wants to see them.
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import type { TextCount, WordCountReport } from '#shared/documents/tool-commands.ts';
import { Chip } from '../core/kit/controls/chip.tsx';
import { QuietDialog } from '../core/kit/dialogs/quiet-dialog.tsx';
import { formatNumber } from '../core/words/figures.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { toEditorFrame } from '../editor/frame/frame-target.ts';
import { onDocUi } from '../editor/reports/frame-reports.ts';
import { useKeyboardReturn } from '../editor/view/keyboard-return.ts';
import { useDocTypingPref } from '../editor/writing/typing-prefs.ts';
import './word-count.css';

/** For one opening of a document. `onLive` switches the count in the corner. */
export function WordCount({ onLive }: { onLive(isOn: boolean): void }): ReactNode {
  const { t, locale } = useTranslation();
  // Stays null until the page sends its first count, and until then nothing is drawn, not even a
  // dialog that is already open.
  const [report, setReport] = useState<WordCountReport | null>(null);
  const [isOpen, setOpen] = useState(false);
  const isLive = useDocTypingPref('liveWordCount');
  // The command goes to the page as the dialog opens, and the dialog shows whichever report came
  // last. The empty dependency list keeps this function the same between renders, so the effect
  // below that listens for `wordCount` doesn't subscribe anew each time.
  const open = useCallback(() => {
    toEditorFrame('toolbar:action', { command: 'docWordCount' });
    setOpen(true);
  }, []);
  // Messages without a count leave the last report standing. What `onDocUi` answers is handed to
  // React as the cleanup, which ends the listening.
  useEffect(() => onDocUi(({ live }) => live && setReport(live)), []);
  // The page can ask for the dialog as well, and then takes the same way as a click on the corner.
  useEffect(() => onDocUi((message) => message.open === 'wordCount' && open()), [open]);
  if (!report) return null;
  // How long a Japanese text is, people tell in characters.
  const shown = (report.selection ?? report)[locale === 'ja' ? 'characters' : 'words'];
  // The corner counts the selection in place of the whole: with 12 words selected out of 900 it
  // shows 12.
  return (
    <>
      {isLive && (
        <button type="button" className="wc-live" data-testid="live-word-count" onClick={open}>
          {t(`wordCount.shown_${shown === 1 ? 'one' : 'other'}`, {
            // The figure is formatted in the language that `t` passes in, so that number and
            // sentence agree.
            count: (language: string) => formatNumber(shown, language),
          })}
        </button>
      )}
      {isOpen && (
        <WordCountDialog report={report} isLive={isLive} onLive={onLive} onClose={() => setOpen(false)} />
      )}
    </>
  );
}

/**
 * Each name is both a field of the counts and the end of a `wordCount.` text key, so a new row
 * needs both. `satisfies` lets the compiler refuse a name that isn't a count. Pages stay out,
 * since they can be null and have no figure for a selection.
 */
const ROWS = ['words', 'characters', 'charactersNoSpaces', 'paragraphs'] as const satisfies (keyof TextCount)[];

/**
 * Mounted only while it is open. It keeps no state of its own: the chip asks for the opposite of
 * `isLive` and changes its look once the preference comes back changed.
 */
function WordCountDialog(props: {
  report: WordCountReport;
  isLive: boolean;
  onLive(isOn: boolean): void;
  onClose(): void;
}): ReactNode {
  const { report, isLive, onLive, onClose } = props;
  const { t, locale } = useTranslation();
  useKeyboardReturn();
  // Without a selection the table has a single column of figures and no head. With one, the row
  // for pages gets an empty cell so that its figure stays under the whole document.
  const { pages, selection } = report;
  return (
    <QuietDialog
      title={t('wordCount.title')}
      onClose={onClose}
      testId="word-count-dialog"
      width={400}
      footer={
        <Chip isChosen={isLive} onClick={() => onLive(!isLive)}>
          {t('wordCount.live')}
        </Chip>
      }
    >
      <table className="wc-table">
        {selection && (
          <thead>
            <tr>
              <td />
              <th scope="col">{t('wordCount.selection')}</th>
              <th scope="col">{t('wordCount.whole')}</th>
            </tr>
          </thead>
        )}
        <tbody>
          {ROWS.map((name) => (
            <tr key={name}>
              <th scope="row">{t(`wordCount.${name}`)}</th>
              {selection && <td>{formatNumber(selection[name], locale)}</td>}
              <td>{formatNumber(report[name], locale)}</td>
            </tr>
          ))}
          {pages !== null && (
            <tr>
              <th scope="row">{t('wordCount.pages')}</th>
              {selection && <td />}
              <td>{formatNumber(pages, locale)}</td>
            </tr>
          )}
        </tbody>
      </table>
    </QuietDialog>
  );
}
