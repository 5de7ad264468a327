// What holds for all scenes of an explainer: its title, its voice, its colours and its language.
import { type CSSProperties, type ReactNode, useId } from 'react';
import { PALETTES } from '#shared/motion/explainer/themes.ts';
import { currentVoice, SPEAKERS, themeChoices, type VoiceChoice, voiceChangeOps } from './choices.ts';
import { RemakeSection } from './making-blocks.tsx';
import type { StudioModel } from './read-studio.ts';
import { Words } from './scene-panel.tsx';
import type { ExplainerStudioState } from './use-explainer-studio.ts';
import type { StudioTranslate } from './words.ts';

/**
 * The model is what the panel shows and the studio is what its choices are written through.
 * canMake decides about the remake section alone: without it, heading, voice and colours can still
 * be changed.
 */
export interface WholePanelProps {
  t: StudioTranslate;
  studio: ExplainerStudioState;
  model: StudioModel;
  canMake: boolean;
}

/**
 * Captions stand after the speakers as one more choice, so a film without a speaking voice is
 * picked in the same radio group. The order here is the order on screen, and each entry also ends
 * a text key, `motion.studio.voice.…`, so a new speaker needs a text of that name.
 */
const VOICES: readonly VoiceChoice[] = [...SPEAKERS, 'captions'];

/**
 * No choice is kept in here. Both radio groups take their checked state from the model and send a
 * change to the studio, so a dot moves once the model comes back changed. The voice hands over a
 * function that works out its operations from the state it is given, while the colours need just
 * one fixed operation on the root.
 */
export function WholePanel({ t, studio, model, canMake }: WholePanelProps): ReactNode {
  // Radios with the same name in one document switch each other off. The id keeps two mounted
  // panels apart, and the endings `voice` and `theme` keep the two groups of one panel apart.
  const group = useId();
  const voice = currentVoice(model);
  // One diagram among the scenes is enough. It is passed on to the theme choices, and those that
  // come back as not allowed stay visible but disabled, with the reason as their title.
  const hasDrawn = model.scenes.some(({ visualKind }) => visualKind === 'diagram');
  const themes = themeChoices(PALETTES, model.theme, hasDrawn);
  return (
    <>
      {model.title && (
        <Words
          studio={studio}
          picked={null}
          onUnpick={() => {}}
          field={model.title}
          label={t('motion.studio.field.heading')}
        />
      )}
      <fieldset className="vs-voices">
        <legend>{t('motion.studio.voice')}</legend>
        {VOICES.map((choice) => (
          <label key={choice}>
            <input
              type="radio"
              name={`${group}voice`}
              checked={voice === choice}
              onChange={() => void studio.change((now) => voiceChangeOps(now, choice), 'Change voice')}
            />
            {t(`motion.studio.voice.${choice}`)}
          </label>
        ))}
        {model.narration && model.scenes.some(({ clip }) => !clip?.isCurrent) && (
          <p className="vs-note">{t('motion.studio.unspokenScenes')}</p>
        )}
      </fieldset>
      <fieldset className="vs-themes">
        <legend>{t('motion.studio.theme')}</legend>
        {themes.map(({ id, bg, ink, accent, allowed }) => (
          <label
            key={id}
            title={allowed ? undefined : t('motion.studio.themeRefused')}
            style={{ '--bg': bg, '--ink': ink, '--accent': accent } as CSSProperties}
          >
            <input
              type="radio"
              name={`${group}theme`}
              className="ds-hidden-text"
              checked={id === model.theme}
              disabled={!allowed}
              onChange={() => void studio.ops([{ t: 'root', key: 'theme', value: id }], 'Change colours')}
            />
            <i aria-hidden="true">Aa</i>
            {t(`motion.studio.theme.${id}`)}
          </label>
        ))}
      </fieldset>
      {canMake && <RemakeSection t={t} studio={studio} language={model.lang} />}
    </>
  );
}
