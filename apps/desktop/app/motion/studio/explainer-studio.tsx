// The studio: the explainer on its stage, its scenes in a strip beneath, and beside them what can be changed.
import {
  type ReactNode,
  type RefObject,
  useCallback,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from 'react';
import { parentOf } from '#shared/files/drive-path.ts';
import { commandLetter } from '#shared/frame/command-letter.ts';
import type { MotionPlayer } from '#shared/motion/explainer/dom/player-api.ts';
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import { durationOf, sceneIndexAt } from '#shared/motion/explainer/timing.ts';
import { publishTipFacts } from '../../core/engagement/tip-facts.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { Segments } from '../../core/kit/controls/segments.tsx';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { useStore } from '../../core/store.ts';
import { fieldForText } from './fields.ts';
import { type ShownScene, StudioFilmstrip } from './filmstrip.tsx';
import { ICONS } from './pieces.tsx';
import type { StudioScene } from './read-studio.ts';
import { removalOps } from './remove-scene.ts';
import { type PickedText, ScenePanel } from './scene-panel.tsx';
import { StageHint, StudioStage } from './stage.tsx';
import { lookTime, planOf, type Stills, takeStills } from './stills.tsx';
import { ownHold } from './strip-layout.ts';
import { createStudioClock, type StudioClock } from './studio-clock.ts';
import type { ExplainerStudioState, StudioPair } from './use-explainer-studio.ts';
import { WholePanel } from './whole-panel.tsx';
import type { StudioTranslate } from './words.ts';
import './studio.css';

export interface ExplainerStudioProps {
  t: StudioTranslate;
  studio: ExplainerStudioState;
  filePath: string;
  /** The service draws pictures and makes explainers. */
  canMake: boolean;
}

/**
 * Shows one of three things. With both the player and a readable pair it mounts Rooms, where the
 * editing happens. When loading has failed it offers a reload. Otherwise it shows an empty, busy
 * box, which says the explainer is unreadable if the player has come but the pair has not.
 */
export function ExplainerStudio({ t, studio, filePath, canMake }: ExplainerStudioProps): ReactNode {
  const { player: runtime, pair, hasFailed } = studio;
  const root = useRef<HTMLElement>(null);
  // An effect event, so the listener attached once on mount still calls the current `studio`.
  const takeBack = useEffectEvent((event: KeyboardEvent) => {
    const letter = commandLetter(event);
    // The event's target is the body when nothing has the focus, and that counts as being in the
    // studio too.
    const isHere = event.target === document.body || root.current?.contains(event.target as Node);
    // The strip prevents the default of a Ctrl+Z that gives up a drag. React has handled the key
    // before it gets to the window, so the check here keeps that press from undoing an edit as
    // well.
    if (!isHere || event.defaultPrevented || isDialogOpen()) return;
    // The two flags are equal when neither or both are down, so exactly one of Ctrl and Meta must
    // be held, and Alt must not be.
    if (event.ctrlKey === event.metaKey || event.altKey || !['z', 'y'].includes(letter)) return;
    event.preventDefault();
    studio.takeBack(letter === 'y' || event.shiftKey ? 'redo' : 'undo');
  });
  useEffect(() => {
    window.addEventListener('keydown', takeBack);
    return () => window.removeEventListener('keydown', takeBack);
  }, []);
  return (
    <section ref={root} className="vs-studio" aria-label={t('motion.studio.title')} data-testid="studio">
      {runtime && pair ? (
        <Rooms t={t} studio={studio} pair={pair} folder={parentOf(filePath)} canMake={canMake} />
      ) : hasFailed ? (
        <div className="vs-empty" role="alert">
          <p>{t('motion.studio.noPlayer')}</p>
          <Button look="outline" onClick={() => location.reload()}>
            {t('motion.studio.again')}
          </Button>
        </div>
      ) : (
        <div className="vs-empty" aria-busy="true">
          {runtime && <p>{t('motion.studio.unreadable')}</p>}
        </div>
      )}
    </section>
  );
}

interface RoomsProps extends Pick<ExplainerStudioProps, 't' | 'studio' | 'canMake'> {
  pair: StudioPair;
  folder: string;
}

const NO_STILLS: Stills = { plan: [], frames: new Map() };
/** So long at a time are pictures drawn for the strip. */
const DRAWING_MS = 12;

/**
 * Holds what the stage, the strip and the panel share: the clock, the player, the stills, and
 * which scene and text are chosen. Edits go out through `studio` and come back as a new `pair`;
 * nothing here changes the model itself.
 */
function Rooms({ t, studio, pair, folder, canMake }: RoomsProps): ReactNode {
  const { model, script } = pair;
  // Made once per mount. Those who need the time subscribe to the clock, so a tick of the film
  // need not render these rooms again.
  const [clock] = useState(createStudioClock);
  const rooms = useRef<HTMLDivElement>(null);
  const player = useRef<MotionPlayer | null>(null);
  // The idle callback still to come, kept so that a new player or an unmount can cancel it.
  const drawing = useRef(0);
  // The same stills as in the state below. Drawing goes on over several idle callbacks, and each
  // must build on the newest result, not on what an older render had seen.
  const latest = useRef(NO_STILLS);
  const [stills, setStills] = useState(NO_STILLS);
  const [chosenId, setChosen] = useState<string | null>(null);
  const [part, setPart] = useState<'scene' | 'whole'>('scene');
  const [picked, setPicked] = useState<PickedText | null>(null);
  // Falls back to the first scene when nothing was chosen yet or the chosen scene is gone. It is
  // undefined only when the model has no scenes.
  const chosen = model.scenes.find(({ id }) => id === chosenId) ?? model.scenes[0];

  // Chooses a scene and takes the film to it. A scene the player doesn't have yet is chosen
  // without seeking. The function stays the same for the whole mount, so the effect on
  // `studio.shown` runs for a new `shown` and not for every render.
  const show = useCallback((id: string) => {
    setChosen(id);
    setPart('scene');
    const time = player.current?.scenes.find(({ sc }) => sc.id === id);
    if (time) player.current!.seek(lookTime(time), true);
  }, []);
  const onPlayer = useCallback((next: MotionPlayer) => {
    player.current = next;
    // Without this the drawing begun for the earlier player would go on and write its stills over
    // the new ones.
    cancelIdleCallback(drawing.current);
    // The new plan is shown at once, so widths and length fit the new player, while the old frames
    // stay in place until others are drawn.
    latest.current = { ...latest.current, plan: planOf(next) };
    setStills(latest.current);
    const draw = () => {
      // Draws until about 12 ms from now and then yields. If pictures are still wanting, the next
      // idle callback goes on from here; its timeout lets the work proceed even when the page is
      // seldom idle.
      latest.current = takeStills(next, latest.current, performance.now() + DRAWING_MS);
      setStills(latest.current);
      if (latest.current.isPartial) drawing.current = requestIdleCallback(draw, { timeout: 300 });
    };
    drawing.current = requestIdleCallback(draw, { timeout: 600 });
  }, []);
  useEffect(() => () => cancelIdleCallback(drawing.current), []);
  useEffect(() => {
    if (studio.shown) show(studio.shown.id);
  }, [studio.shown, show]);
  // Where the film stands still, there is the chosen scene.
  useEffect(
    () =>
      clock.subscribe(() => {
        const { current } = player;
        // While the film plays, the choice stays put, so the panel doesn't change scenes under
        // someone who is working in it.
        if (!current || clock.get().playing) return;
        const id = current.scenes[sceneIndexAt(current.scenes, current.t)]?.sc.id;
        if (id) setChosen(id);
      }),
    [clock],
  );

  const scenes = useMemo<ShownScene[]>(
    () => model.scenes.map((scene) => ({ id: scene.id, hold: scene.hold, name: nameOf(scene) })),
    [model],
  );
  // The promise is handed back because the strip keeps its own order on show until it settles.
  const move = (id: string, before: string | null) => studio.ops([{ t: 'move', id, before }], 'Move scene');
  const moveBy = (id: string, step: 1 | -1) => {
    const at = model.scenes.findIndex((scene) => scene.id === id);
    if (!model.scenes[at + step]) return;
    // The scene is put before the one that should follow it. In a, b, c, d, moving b right gives
    // `at` 1 and so index 3, d: a, c, b, d. Moving c left gives index 1, b, with the same result.
    // Past the last scene there is no id, and null means the end.
    void move(id, model.scenes[step === 1 ? at + 2 : at - 1]?.id ?? null);
  };
  const remove = (id: string) => {
    const at = model.scenes.findIndex((scene) => scene.id === id);
    // The scene after it takes over the choice, or the one before it when the last is removed. An
    // only scene has neither, so it stays.
    const next = model.scenes[at + 1] ?? model.scenes[at - 1];
    if (!next) return;
    // The operations are worked out from the script as handed over when the change is made, not
    // from the one this render saw.
    const ops = (_now: unknown, written: ExplainerScript) => removalOps(written, id);
    void studio.change(ops, 'Remove scene').then((isGone) => {
      if (!isGone) return;
      show(next.id);
      // What was pressed has gone with the scene. Whoever has turned to a field since stays there.
      if (isTextEntry(document.activeElement) || isDialogOpen()) return;
      // The id stands inside a selector, so quotes or backslashes in it must be escaped.
      const tile = `[data-scene="${CSS.escape(next.id)}"]`;
      rooms.current?.querySelector<HTMLElement>(tile)?.focus({ preventScroll: true });
    });
  };
  const hold = (id: string, value: number) =>
    studio.change((now) => {
      // Looked up by id at the time of the change, since the index may have shifted after an
      // earlier edit. If the scene is gone, there is nothing to set.
      const scene = now.scenes.find((one) => one.id === id);
      return scene ? [{ t: 'set', path: `scenes.${scene.index}.hold`, value }] : [];
    }, 'Change length');
  // Finds the field behind a text clicked on the stage and opens it in the panel. The answer is
  // false, with the choice left alone, when the scene is unknown or none of its fields fits.
  const pickText = (sceneId: string, text: string) => {
    const scene = model.scenes.find(({ id }) => id === sceneId);
    const found = scene && fieldForText(scene, text);
    if (!scene || !found) return false;
    setChosen(scene.id);
    setPart('scene');
    // A new object each time, so clicking the same text twice still counts as a change of state.
    // `at` is set only for a match within the narration.
    setPicked({ path: found.field.path, at: found.at });
    return true;
  };
  const chosenNow = chosen?.id ?? null;
  // Its scenes don't change with every letter.
  // biome-ignore lint/correctness/useExhaustiveDependencies: what it calls depends on the model alone.
  const strip = useMemo(
    () => (
      <StudioFilmstrip
        t={t}
        plan={stills.plan}
        scenes={scenes}
        stills={stills.frames}
        chosen={chosenNow}
        landed={studio.landed}
        clock={clock}
        onSelect={show}
        onMove={move}
        onMoveBy={moveBy}
        onRemove={remove}
        onHold={hold}
      />
    ),
    [t, model, stills, scenes, chosenNow, studio.landed, clock],
  );
  const showMe = useEffectEvent(() => {
    // The chosen scene is preferred if it has a narration; otherwise the first that has one is
    // opened.
    const scene = chosen?.narration ? chosen : model.scenes.find(({ narration }) => narration);
    if (!scene?.narration) return;
    setChosen(scene.id);
    setPart('scene');
    setPicked({ path: scene.narration.path });
  });
  const isSpoken = model.scenes.some(({ narration }) => narration);
  // The tip is on offer only while some scene has a narration. What publishing returns serves as
  // the effect's cleanup.
  useEffect(
    () => (isSpoken ? publishTipFacts('video-studio', { showMe: () => showMe() }) : undefined),
    [isSpoken],
  );
  // Undefined until a player has brought a plan with this scene; the panel then gets a usual hold
  // of 0.
  const entry = stills.plan.find(({ id }) => id === chosen?.id);

  // The box of fields is keyed by the scene's id, or by `whole`, so it mounts anew on a switch and
  // no state of one scene's inputs carries over to the next. The assertion on `studio.player`
  // holds because these rooms are only mounted once it is there.
  return (
    <div ref={rooms} className="vs-rooms">
      <div className="vs-stage">
        <StudioStage
          runtime={studio.player!}
          script={script}
          folder={folder}
          clock={clock}
          onPlayer={onPlayer}
          onText={pickText}
        />
        <StageHint text={t('motion.studio.hint')} clock={clock} />
      </div>
      <div className="vs-bar">
        <PlayButton t={t} clock={clock} player={player} />
        <IconButton label={t('menus.undo')} testId="studio-undo" onClick={() => studio.takeBack('undo')}>
          {ICONS.undo}
        </IconButton>
        <IconButton label={t('menus.redo')} onClick={() => studio.takeBack('redo')}>
          {ICONS.redo}
        </IconButton>
        <span className="vs-length">{lengthOf(stills, t)}</span>
      </div>
      {strip}
      <div className="vs-panel">
        <Segments<'scene' | 'whole'>
          name={t('motion.studio.parts')}
          options={[
            { id: 'scene', label: t('motion.studio.part.scene') },
            { id: 'whole', label: t('motion.studio.part.whole') },
          ]}
          chosen={part}
          onChoose={setPart}
        />
        <div className="vs-fields" key={part === 'scene' ? chosen?.id : part}>
          {part === 'whole' && <WholePanel t={t} studio={studio} model={model} canMake={canMake} />}
          {part === 'scene' && chosen && (
            <ScenePanel
              t={t}
              studio={studio}
              model={model}
              scene={chosen}
              usualHold={entry ? roundHold(ownHold(entry, undefined)) : 0}
              picked={picked}
              canMake={canMake}
              onUnpick={() => setPicked(null)}
              onHold={(seconds) => void hold(chosen.id, seconds)}
              onMoveBy={(step) => moveBy(chosen.id, step)}
              onRemove={() => remove(chosen.id)}
            />
          )}
        </div>
      </div>
    </div>
  );
}

interface PlayButtonProps {
  t: StudioTranslate;
  clock: StudioClock;
  player: RefObject<MotionPlayer | null>;
}

/**
 * The label follows the clock and not the last click, so it also turns when the film stops by
 * itself. The player is read from the ref at the click; before there is one, pressing does
 * nothing.
 */
function PlayButton({ t, clock, player }: PlayButtonProps): ReactNode {
  const isPlaying = useStore(clock, ({ playing }) => playing);
  return (
    <IconButton
      label={t(isPlaying ? 'motion.studio.pause' : 'motion.studio.play')}
      onClick={() => (isPlaying ? player.current?.pause() : player.current?.play())}
    >
      {isPlaying ? ICONS.pause : ICONS.play}
    </IconButton>
  );
}

/**
 * A written title, center or question gives the name, then the first field that isn't blank, then
 * the narration. It is cut to 60 characters, and empty when there is no text at all.
 */
function nameOf({ fields, narration }: StudioScene): string {
  const written = fields.filter(({ value }) => value.trim());
  const title = written.find(({ path }) => /\.(?:title|center|q)$/.test(path)) ?? written[0] ?? narration;
  return title?.value.trim().slice(0, 60) ?? '';
}

/**
 * To the nearest quarter of a second: 1.37 becomes 5.48 quarters, then 5, which is 1.25.
 */
function roundHold(seconds: number): number {
  return Math.round(seconds * 4) / 4;
}

function lengthOf({ plan }: Stills, t: StudioTranslate): string {
  if (!plan.length) return '';
  // Rounded before it is split into minutes, so 59.7 seconds reads 1:00 and not 0:60.
  const seconds = Math.round(durationOf(plan));
  const time = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
  return t('motion.studio.length', { time, count: plan.length });
}
