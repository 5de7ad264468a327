// One link, with its prompt in each language.
import { type ReactNode, useState } from 'react';
import type { PromptLinkRow, TranslateAnswer } from '#shared/service/admin/switches.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useStore } from '../../core/store.ts';
import { SUPPORTED_LANGUAGES } from '../../core/words/language-names.ts';
import { useRunAction } from '../accounts/run-action.ts';
import { CopyButton } from '../kit/copy-button.tsx';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { Field, Panel } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import { CharCount, isTooLong } from './char-count.tsx';
import { typedPrompts } from './typed-prompts.ts';

export interface PromptLinkCardProps {
  link: PromptLinkRow;
  /** Reads the links anew. */
  done(): Promise<void>;
}

/**
 * The id is encoded because it has to stay one segment of the path: a slash in it would otherwise
 * lead elsewhere. Saving uses this path as it is, translating adds to it.
 */
const pathOf = ({ id }: PromptLinkRow): string => `/api/v1/sys-admin/prompt-links/${encodeURIComponent(id)}`;

/** What whoever follows the link opens. */
function addressOf({ slug }: PromptLinkRow): string {
  // The inner `URL` makes the base absolute, which the outer one needs: it throws on a relative
  // base. As the path begins with a slash, it replaces whatever path that base has.
  return new URL(`/app/?p_id=${slug}`, new URL(apiBase(), location.href)).href;
}

export function PromptLinkCard({ link, done }: PromptLinkCardProps): ReactNode {
  const { isBusy, translate } = useTranslate(link, done);
  // Has to be a code from `SUPPORTED_LANGUAGES`, as `PromptEditor` looks its name up there and
  // doesn't expect to find none.
  const [locale, setLocale] = useState('en');
  const lookOf = (code: string): string => {
    const written = link.texts[code];
    return written ? (written.isStale ? 'stale' : 'written') : 'missing';
  };
  return (
    <Panel
      title={link.slug}
      subtitle={`Followed ${link.uses.toLocaleString()} ${link.uses === 1 ? 'time' : 'times'}`}
      actions={
        <>
          <CopyButton label="Copy link" getText={() => addressOf(link)} />
          <Button look="outline" busy={isBusy} onClick={() => void translate(false)}>
            Translate missing
          </Button>
          <Button look="outline" disabled={isBusy} onClick={() => void translate(true)}>
            Translate missing and stale
          </Button>
        </>
      }
    >
      <div className="sas-locales" role="group" aria-label="Language">
        {SUPPORTED_LANGUAGES.map(({ code, name }) => (
          <button
            key={code}
            type="button"
            aria-pressed={code === locale}
            aria-label={`${code}, ${name}, ${lookOf(code)}`}
            title={name}
            data-look={lookOf(code)}
            onClick={() => setLocale(code)}
          >
            {code}
          </button>
        ))}
      </div>
      <PromptEditor key={locale} link={link} locale={locale} done={done} />
    </Panel>
  );
}

/**
 * Works with three texts: `saved` is what the links last read say, `text` is what the field shows,
 * and `was` is the saved text from when the typing began. What is typed lives in the
 * `typedPrompts` store, so it outlasts this editor, which is mounted anew for each language.
 */
function PromptEditor({ link, locale, done }: PromptLinkCardProps & { locale: string }): ReactNode {
  const key = `${link.id}/${locale}`;
  const saved = link.texts[locale]?.text ?? '';
  const typed = useStore(typedPrompts, (all) => all[key]);
  // Example: over a saved “A” someone types “AB”, which stores “AB” with “A” as `was`. If a new
  // reading then brings “C” as saved, `was` still says “A”, and the note about a colleague
  // appears.
  const { text = saved, was = saved } = typed ?? {};
  const { run, busy } = useRunAction();
  const { name } = SUPPORTED_LANGUAGES.find(({ code }) => code === locale)!;
  // Drops only this link's text in this language; the field then falls back to `saved`.
  const forget = (): void => typedPrompts.update(({ [key]: _, ...others }) => others);
  // What goes out as `was` is the saved text of this render, not the one from when the typing
  // began: after a colleague's text has been read, it is that text.
  const save = () =>
    run(
      'Prompt saved.',
      () =>
        api('PUT', pathOf(link), { locale, text, was: saved }).catch(async (failure) => {
          // On a conflict the links are read anew, so that the other text can be shown. The
          // failure is still thrown, or `run` would take the save for done.
          if (statusOf(failure) === 409) await done();
          throw failure;
        }),
      async () => {
        // The new text has to be read before the typed one is forgotten, or the field would fall
        // back to the old one for a moment.
        await done();
        // Read from the store and not from `typed`, which still is what it was when Save was
        // pressed.
        const now = typedPrompts.get()[key];
        if (now?.text === text) forget();
        // What was typed meanwhile stays.
        else if (now) typedPrompts.update((all) => ({ ...all, [key]: { ...now, was: text.trim() } }));
      },
    );
  return (
    <div className="sas-editor">
      <Field label={`Prompt in ${name}`}>
        <textarea
          className="ds-field"
          rows={4}
          lang={locale}
          dir="auto"
          value={text}
          onChange={({ target }) =>
            typedPrompts.update((all) => ({ ...all, [key]: { text: target.value, was } }))
          }
        />
      </Field>
      {was !== saved && text !== saved && (
        <p role="status" dir="auto">
          A colleague has written this meanwhile: {saved ? `“${saved}”` : 'nothing'}
        </p>
      )}
      <CharCount text={text} />
      <div className="pst-buttons">
        <Button
          look="primary"
          busy={busy}
          disabled={isTooLong(text) || (text === saved && !link.texts[locale]?.isStale)}
          onClick={() => void save()}
        >
          Save
        </Button>
        {text !== saved && (
          <Button disabled={busy} onClick={forget}>
            Back to the saved text
          </Button>
        )}
      </div>
    </div>
  );
}

function useTranslate(link: PromptLinkRow, done: () => Promise<void>) {
  const [isBusy, setBusy] = useState(false);

  async function translate(overwrite: boolean): Promise<void> {
    const [missing, stale] = [link.missingLocales.length, link.localesStale];
    // Stale ones count only with `overwrite`: 3 missing and 2 stale make 5 with it and 3 without.
    // At 0 nothing is asked or sent.
    if (missing + (overwrite ? stale : 0) === 0) {
      showToast('Every locale is already written and current.', { kind: 'info' });
      return;
    }
    const body = overwrite
      ? `Machine-translate ${missing} missing and re-do ${stale} stale locale(s) for "${link.slug}"? Locales you edited by hand that are still current are left alone.`
      : `Machine-translate the ${missing} missing locale(s) for "${link.slug}"? Nothing already written is touched.`;
    const question = { title: 'Translate prompt link?', confirmLabel: 'Translate' };
    if (!(await showConfirmOverlay(body, question))) return;
    // Called before `setBusy` disables a button, which can cost it the keyboard focus; the
    // function it returns runs once the work is over.
    const returnKeyboard = keepKeyboard();
    setBusy(true);
    try {
      // Reading the links anew is part of `send`, so a failure there is shown, too, and the
      // buttons are freed either way.
      await send(overwrite);
    } catch (failure) {
      showToast(apiErr(failure), { kind: 'error' });
    }
    setBusy(false);
    returnKeyboard();
  }

  async function send(overwrite: boolean): Promise<void> {
    const answer = await api<TranslateAnswer>('POST', `${pathOf(link)}/translate`, { overwrite });
    // One answer can hold both: 4 filled and 1 failed is shown as an error that names both
    // numbers. The links are read anew in either case, since some may have been written.
    const { filled = [], failed = [] } = answer;
    const written = `${filled.length} locale(s) written`;
    if (failed.length > 0)
      showToast(`${written}, ${failed.length} failed — press again to retry those.`, { kind: 'error' });
    else showToast(`${written}.`, { kind: 'success' });
    await done();
  }
  return { isBusy, translate };
}
