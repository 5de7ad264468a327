// The scenes of a film before it is made: which of them it has, and what is said in each.
import { Square, Volume2 } from 'lucide-react';
import { memo, type ReactNode, useEffect, useMemo, useState } from 'react';
import type { NarrationMode, StoryboardScene } from '#shared/motion/video/storyboard.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import {
  chooseNarration,
  chooseVoice,
  flowOf,
  includeScene,
  notesOf,
  type VideoFlowState,
  writeNarration,
} from './flow-state.ts';
import { createHearing } from './narration.ts';
import type { SlidesVideoApi } from './slides-video-api.ts';
import { waveOf } from './wave.ts';

/**
 * Edits go to the flow state under `flowKey`, and the fields show what `flow` holds. The one thing
 * kept here is the id of the scene that is being heard, or null.
 */
export function StoryboardEditor(props: {
  flowKey: string;
  flow: VideoFlowState;
  api: SlidesVideoApi;
}): ReactNode {
  const { flowKey, flow, api } = props;
  const { t } = useTranslation();
  const [heard, setHeard] = useState<string | null>(null);
  // One player for all scenes, which reports through `setHeard` whose words are sounding. It is
  // built anew just when `api` changes; a new one on each render would lose hold of the sound that
  // is playing.
  const hearing = useMemo(() => createHearing(api, setHeard), [api]);
  // Stops the sound when the editor goes away, or when another `api` brings another player.
  useEffect(() => () => hearing.stop(), [hearing]);
  // The object must stay the same between renders. `Scene` is memoised and compares its props by
  // identity, so fresh actions on each keystroke would draw every scene again.
  const actions = useMemo<SceneActions>(
    () => ({
      include: (id, include) => includeScene(flowKey, id, include),
      choose: (id, mode) => chooseNarration(flowKey, id, mode),
      write: (id, text) => writeNarration(flowKey, id, text),
      hear(id) {
        // Read from the store at the moment of the click. Taking it from `flow` would make the
        // actions depend on the storyboard, and so change them with each letter typed.
        const storyboard = flowOf(flowKey)?.storyboard;
        const text = storyboard?.scenes.find((scene) => scene.id === id)?.narration.text;
        // A scene without words has nothing to play. The promise is left to run; the state of the
        // button comes from `heard`.
        if (storyboard && text) void hearing.hear(storyboard, id, text);
      },
      stop: () => hearing.stop(),
    }),
    [flowKey, hearing],
  );
  const { storyboard, plan } = flow;
  // Stands below the hooks on purpose: they have to run in the same order on every render, with a
  // storyboard or without.
  if (!storyboard || !plan) return null;
  // An empty list means that nothing can be spoken: a hint replaces the choice of voice, and the
  // scenes lose their buttons for hearing.
  const { voices } = plan.limits;
  return (
    <>
      {voices.length > 0 ? (
        <label className="sv-voice">
          <span>{t('slidesVideo.voice')}</span>
          <select
            className="ds-field"
            value={storyboard.voice.role}
            onChange={(event) => chooseVoice(flowKey, event.target.value)}
          >
            {voices.map((role) => (
              <option key={role} value={role}>
                {voiceName(role, voices, t)}
              </option>
            ))}
          </select>
        </label>
      ) : (
        <p className="sv-hint">{t('slidesVideo.noVoices')}</p>
      )}
      {plan.warnings.some(({ code }) => code === 'film') && (
        <p className="sv-hint">{t('slidesVideo.filmsStandStill')}</p>
      )}
      {plan.warnings.some(({ code }) => code === 'sound') && (
        <p className="sv-hint">{t('slidesVideo.soundsLeftOut')}</p>
      )}
      <ol className="sv-scenes">
        {storyboard.scenes.map((scene, at) => (
          <Scene
            key={scene.id}
            scene={scene}
            n={at + 1}
            still={plan.stills[scene.id]}
            hasNotes={notesOf(plan, scene.id) !== undefined}
            canSpeak={voices.length > 0}
            isHeard={heard === scene.id}
            actions={actions}
          />
        ))}
      </ol>
    </>
  );
}

/**
 * Each call but `stop` names its scene, so one object can serve the whole list.
 */
interface SceneActions {
  include(id: string, include: boolean): void;
  choose(id: string, mode: NarrationMode): void;
  write(id: string, text: string): void;
  hear(id: string): void;
  stop(): void;
}

/**
 * Besides `scene` and `actions` these are plain values, which compare equal from one render to the
 * next. `n` counts from 1, for people; `id` is what the actions use.
 */
interface SceneProps {
  scene: StoryboardScene;
  n: number;
  still?: string;
  hasNotes: boolean;
  canSpeak: boolean;
  isHeard: boolean;
  actions: SceneActions;
}

/**
 * Skips drawing while its props are the same, so `scene` has to be replaced, not changed in place,
 * for an edit to show. A scene that is left out stays in the list with its picture and checkbox,
 * so it can be taken in again; its fields for narration are hidden meanwhile.
 */
const Scene = memo(function Scene({
  scene,
  n,
  still,
  hasNotes,
  canSpeak,
  isHeard,
  actions,
}: SceneProps): ReactNode {
  const { t } = useTranslation();
  const { id, include, narration } = scene;
  // In the order of the menu. Speaker notes are offered just where the scene has some; without
  // them the choices are draft, own and silent.
  const modes: NarrationMode[] = ['draft', ...(hasNotes ? (['notes'] as const) : []), 'own', 'silent'];
  const name = t('slidesVideo.scene', { n });
  return (
    <li className="sv-scene" data-out={!include || undefined} aria-label={name}>
      <label className="sv-still">
        {still ? <img src={still} alt="" loading="lazy" decoding="async" /> : <span className="sv-no-still" />}
        <input
          type="checkbox"
          checked={include}
          aria-label={t('slidesVideo.scene.include', { n })}
          onChange={(event) => actions.include(id, event.target.checked)}
        />
      </label>
      <div className="sv-said">
        <div className="sv-said-head">
          <strong>{name}</strong>
          {include && (
            <select
              className="ds-field"
              value={narration.mode}
              aria-label={t('slidesVideo.scene.says', { n })}
              onChange={(event) => actions.choose(id, event.target.value as NarrationMode)}
            >
              {modes.map((mode) => (
                <option key={mode} value={mode}>
                  {t(`slidesVideo.mode.${mode}`)}
                </option>
              ))}
            </select>
          )}
          {include && canSpeak && narration.text.trim() && (
            <IconButton
              label={t(isHeard ? 'slidesVideo.hush' : 'slidesVideo.hear', { n })}
              onClick={() => (isHeard ? actions.stop() : actions.hear(id))}
            >
              {isHeard ? (
                <Square size={12} fill="currentColor" aria-hidden="true" />
              ) : (
                <Volume2 size={16} aria-hidden="true" />
              )}
            </IconButton>
          )}
        </div>
        {include && narration.mode !== 'silent' && (
          <textarea
            className="ds-field"
            dir="auto"
            value={narration.text}
            aria-label={t('slidesVideo.scene.words', { n })}
            placeholder={t('slidesVideo.scene.hint')}
            onChange={(event) => actions.write(id, event.target.value)}
          />
        )}
        {isHeard && <Wave seed={narration.text} />}
      </div>
    </li>
  );
});

/**
 * Draws one bar per height and works them out again only when the words change. A height of 0.5
 * becomes 50%, and each bar starts 60 ms after the one before it, so the third waits 120 ms.
 */
function Wave({ seed }: { seed: string }): ReactNode {
  const heights = useMemo(() => waveOf(seed), [seed]);
  return (
    <span className="sv-wave" aria-hidden="true">
      {heights.map((height, at) => (
        <i key={at} style={{ height: `${height * 100}%`, animationDelay: `${at * 60}ms` }} />
      ))}
    </span>
  );
}

/** "Woman 2" for "woman-2"; the only woman needs no number. */
function voiceName(role: string, roles: readonly string[], t: Translate): string {
  // "woman-2" gives "woman" and "2"; a role without a hyphen gives an empty number. A kind that
  // has no translation is shown by its role as it stands.
  const [kind = role, number = ''] = role.split('-');
  const name = t(`slidesVideo.voice.${kind}`, { defaultValue: role });
  // Of "woman-1", "woman-2" and "man-1", the second becomes "Woman 2", but the last just "Man",
  // since one role alone starts with "man-".
  return number && roles.filter((other) => other.startsWith(`${kind}-`)).length > 1
    ? `${name} ${number}`
    : name;
}
