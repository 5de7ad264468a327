// Chooses a language. The translation becomes a new document beside this one, which stays as it is.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { guardAiCall } from '../../../core/ai/ai-gate.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietDialog, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { flushEditorWriting } from '../../../editor/reports/writing-flush.ts';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import { writtenLanguage } from '../written-language.ts';
import { TRANSLATION_LANGUAGES } from './languages.ts';
import './translate-dialog.css';
import { translateDocument } from './translate-document.ts';

const log = createLogger('translation');

export function TranslateDialog({ page, doors, onClose }: DocumentToolProps): ReactNode {
  const { t, locale } = useTranslation();
  useKeyboardReturn();
  // The initializer runs once, on opening, so a later change to the document or the locale does
  // not move a choice the person has made.
  const [to, setTo] = useState(() => firstChoice(page.readText(), locale));
  // Null means idle. A number from 0 to 1 is both the busy flag and the value of the progress bar,
  // so 0 already counts as busy.
  const [done, setDone] = useState<number | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const running = useRef<AbortController>(null);
  // Closing the dialog unmounts it, which aborts the request under way. The `signal.aborted`
  // checks below then end the run without a toast or a new document.
  useEffect(() => () => running.current?.abort(), []);

  const translate = async () => {
    // A held call ends here, before any state has changed. The callback lets the gate start the
    // whole function again from the top.
    if (guardAiCall('doc.translate', () => void translate())) return;
    const { signal } = (running.current = new AbortController());
    // The lookup cannot miss: the options come from the same list, and the button is disabled
    // while `to` is empty.
    const language = TRANSLATION_LANGUAGES.find(({ tag }) => tag === to)!.name;
    setFailed(false);
    setDone(0);
    try {
      // Comes before `readText`, so that what the flush writes is part of the text that is
      // translated.
      await flushEditorWriting();
      const made = await translateDocument(page.readText(), to, { signal, onProgress: setDone });
      if (signal.aborted) return;
      if (!made) {
        showToast(t('translation.empty'), { kind: 'info' });
        onClose();
        return;
      }
      // Untouched blocks outrank plain ones: with 2 untouched and 5 plain, the one toast is a
      // warning that counts 2. With none of either, no toast appears.
      const { plain, untouched } = made.counts;
      await doors.openBeside(t('translation.name', { name: nameOf(page.filePath), language }), made.html);
      const count = untouched || plain;
      const key = untouched ? 'translation.untouched' : 'translation.plain';
      if (count)
        showToast(t(`${key}_${count === 1 ? 'one' : 'other'}`, { count }), {
          kind: untouched ? 'warning' : 'info',
        });
    } catch (error) {
      // An abort makes the pending request reject and lands here too, but it is no failure to
      // report.
      if (signal.aborted) return;
      log.warn('[doc-translate] failed', statusOf(error));
      setFailed(true);
      // Ends the busy state, so the language and the button can be used for another try.
      setDone(null);
    }
  };
  const isBusy = done !== null;
  return (
    <QuietDialog
      title={t('translation.title')}
      subtitle={t('translation.lede')}
      onClose={onClose}
      testId="translate-dialog"
      footer={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button
            look="primary"
            busy={isBusy}
            disabled={!to}
            testId="translate"
            onClick={() => void translate()}
          >
            {t('translation.translate')}
          </Button>
        </>
      }
    >
      <select
        className={quietInputClass}
        data-autofocus=""
        aria-label={t('translation.language')}
        data-testid="translate-to"
        value={to}
        disabled={isBusy}
        onChange={(event) => setTo(event.target.value)}
      >
        {!to && (
          <option value="" disabled>
            {t('translation.choose')}
          </option>
        )}
        {TRANSLATION_LANGUAGES.map(({ tag, name }) => (
          <option key={tag} value={tag} lang={tag}>
            {name}
          </option>
        ))}
      </select>
      {isBusy && <progress className="trn-bar" aria-label={t('translation.title')} value={done} />}
      {hasFailed && <p role="alert">{t('translation.failed')}</p>}
    </QuietDialog>
  );
}

/** The person's own language, unless the document is in it already. Empty where nothing is translated into that. */
function firstChoice(html: string, locale: string): string {
  // Compares languages without their region: `pt-BR` becomes `pt`.
  const base = (tag: string) => tag.toLowerCase().split('-')[0]!;
  const written = base(writtenLanguage(html));
  // The first candidate that differs from the document's language wins. A German reader of a
  // German document gets `en`, an English reader of an English one `de`. As `en` and `de` cannot
  // both equal `written`, one is always found.
  const wanted = [base(locale), 'en', 'de'].find((tag) => tag !== written);
  // There is no second try when the wanted language is not in the list: the empty string leaves
  // the choice to the person and keeps the button disabled.
  return TRANSLATION_LANGUAGES.find(({ tag }) => tag === wanted)?.tag ?? '';
}

function nameOf(path: string): string {
  const leaf = leafOf(path);
  // An index file takes the name of its folder: `trips/index.html` gives `trips`, while
  // `trips/plan.html` gives `plan`.
  return /^index\.html?$/i.test(leaf) ? leafOf(parentOf(path)) : leaf.replace(/\.html?$/i, '');
}
