// What the service makes anew of an explainer: one picture after a note, or all of it in another language.
import { type ReactNode, useId, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { SUPPORTED_LANGUAGES } from '../../core/words/language-names.ts';
import type { ExplainerStudioState } from './use-explainer-studio.ts';
import type { StudioTranslate } from './words.ts';

export interface RedrawBlockProps {
  t: StudioTranslate;
  studio: Pick<ExplainerStudioState, 'redrawing' | 'redraw'>;
  /** The scene that owns the picture. */
  root: string;
  /** The chosen scene, which shows it. */
  sceneId: string;
}

/**
 * Asks for a new picture after a note. The request names the chosen scene, while progress is
 * matched against the scene that owns the picture, so each scene showing that picture sees the
 * work. A redraw of another picture only locks the field and the button here.
 */
export function RedrawBlock({ t, studio, root, sceneId }: RedrawBlockProps): ReactNode {
  const title = useId();
  const [note, setNote] = useState('');
  const { redrawing } = studio;
  const isWorking = redrawing?.sceneId === root;
  // A stage other than these two, or none, reads as `drawing`, so there is a fixed set of texts to
  // translate.
  const stage = ['building', 'checking'].find((known) => known === redrawing?.stage) ?? 'drawing';
  const ask = async () => {
    // The note is cleared only when the redraw succeeded; otherwise it stays to be sent again.
    if (await studio.redraw(sceneId, note)) setNote('');
  };
  return (
    <section className={`vs-redraw${isWorking ? ' is-working' : ''}`}>
      <h3 id={title}>{t('motion.studio.redrawTitle')}</h3>
      {isWorking ? (
        <p role="status" data-stage={stage}>
          <span className="ds-spinner" aria-hidden="true" />
          {t(`motion.studio.redrawStage.${stage}`)}
        </p>
      ) : (
        <p>{t('motion.studio.redrawHint')}</p>
      )}
      <textarea
        className="ds-field"
        dir="auto"
        rows={2}
        maxLength={300}
        aria-labelledby={title}
        placeholder={t('motion.studio.redrawPlaceholder')}
        disabled={redrawing !== null}
        value={note}
        onChange={({ target }) => setNote(target.value)}
      />
      <Button look="outline" disabled={redrawing !== null} onClick={() => void ask()}>
        {t('motion.studio.redrawGo')}
      </Button>
    </section>
  );
}

export interface RemakeSectionProps {
  t: StudioTranslate;
  studio: Pick<ExplainerStudioState, 'remakeIn'>;
  /** The explainer's language tag. */
  language: string;
}

/**
 * Offers the explainer in the supported languages other than its own, and keeps the button
 * disabled until one is picked.
 */
export function RemakeSection({ t, studio, language }: RemakeSectionProps): ReactNode {
  const [chosen, setChosen] = useState('');
  const [isAsking, setAsking] = useState(false);
  // Only the main part of the tag counts: `pt-BR` and `pt_BR` both give `pt`. An empty tag counts
  // as English.
  const own = language.split(/[-_]/)[0]!.toLowerCase() || 'en';
  // Undefined for a language that isn't in the list; the line naming the present language is then
  // left out.
  const ownName = SUPPORTED_LANGUAGES.find(({ code }) => code === own)?.nativeName;
  const remake = async () => {
    setAsking(true);
    // The pick goes back to empty on success and is kept otherwise, so asking again takes one
    // press.
    if (await studio.remakeIn(chosen)) setChosen('');
    setAsking(false);
  };
  return (
    <section className="vs-remake">
      <h3>{t('motionRemake.section')}</h3>
      {ownName && <p>{t('motionRemake.now', { language: ownName })}</p>}
      <p>{t('motionRemake.lede')}</p>
      <div>
        <select
          className="ds-field"
          aria-label={t('motionRemake.pick')}
          value={chosen}
          onChange={({ target }) => setChosen(target.value)}
        >
          <option value="" disabled>
            {t('motionRemake.pick')}
          </option>
          {SUPPORTED_LANGUAGES.filter(({ code }) => code !== own).map(({ code, nativeName }) => (
            <option key={code} value={code} lang={code}>
              {nativeName}
            </option>
          ))}
        </select>
        <Button look="outline" disabled={!chosen} busy={isAsking} onClick={() => void remake()}>
          {t('motionRemake.go')}
        </Button>
      </div>
    </section>
  );
}
