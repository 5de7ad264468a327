// Makes a film from its storyboard: reads the sources, speaks, lays everything out, draws the frames, writes the file and
// looks at it again. Only a film that is as it was to be comes into the workspace; of any other nothing stays.
import { rm, stat } from 'node:fs/promises';
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import type { SourceInventory } from '#shared/motion/video/inventory.ts';
import type { Storyboard, StoryboardScene } from '#shared/motion/video/storyboard.ts';
import { type ClickBuild, type DirectorCommand, VIDEO_PROFILE_1080P } from '#shared/motion/video/timeline.ts';
import type { VideoJobResult } from '#shared/motion/video/video-routes.ts';
import { MOTION_DEFAULT_TRANSITION_MS } from '#shared/motion/words.ts';
import type { DesktopHost } from '../../../platform/host.ts';
import { slideOf } from '../design/model-task.ts';
import { type MotionDesign, motionDesignTask, readMotionDesign } from '../design/motion-design.ts';
import { validateTimeline } from '../plan/check-timeline.ts';
import type { PreparedInput } from '../render/prepare.ts';
import { readSources } from '../render/read-sources.ts';
import { showing } from '../render/stills.ts';
import { type VideoSurface, viewportFor } from '../render/surface.ts';
import { failAs, VideoProblem } from '../sources.ts';
import { DEVICE_LIMITS, isWithoutVoice } from '../voices.ts';
import { AT_ONCE, type BuiltFilm, buildTimeline, type FilmScene, type NarratedPart } from './build-timeline.ts';
import { captionsTrack } from './captions.ts';
import { type FilmEncoder, NoEncoder, openFilmEncoder } from './encode.ts';
import type { FilmThread } from './film-thread.ts';
import { type Narrator, narrate } from './narrate.ts';
import { renderFrames } from './render-frames.ts';
import { authoredClicks, clicksOf, slideBuilds, spokenItems } from './scene-builds.ts';
import { verifyProbe } from './verify-probe.ts';

/**
 * Told in this order. Only voicing and frames count their steps; the others are told once, as 0 of
 * 1. Voicing starts again from 0 when the film falls back to silence.
 */
export type Stage = 'reading' | 'voicing' | 'frames' | 'encode' | 'saving';

export interface FilmTools {
  thread: FilmThread;
  /** Ready to be loaded, in the order of the storyboard's sources. */
  inputs(): Promise<PreparedInput[]>;
  surface: VideoSurface;
  openHiddenPage: DesktopHost['openHiddenPage'];
  staticRoot: string;
  /** Null where nothing speaks the film's language. */
  narrator: Narrator | null;
  /** Null when nobody can be asked, or the answer is of no use. */
  designMotion(task: string): Promise<string | null>;
  /** A place for the file while it is written. */
  workPath: string;
  /** Moves the finished file into the workspace. Answers its key. */
  save(name: string, path: string): Promise<string>;
  signal: AbortSignal;
  tell(stage: Stage, done: number, total: number): void;
  log(line: string): void;
}

export interface MadeFilm {
  result: VideoJobResult;
  captions: string;
}

const PROFILE = VIDEO_PROFILE_1080P;
/** For the view to move from one part of a page to the next. */
const MOVE_MS = 900;
/** Below what is shown, as a part of its height, where captions stand in the picture. */
const CAPTION_ROOM = 0.2;

/**
 * Runs the stages in a fixed order, since each needs what the one before it found: inventories
 * decide which scenes remain, the narration gives their length, the layout gives the timeline, and
 * only a valid timeline opens an encoder. Each failure or stop leaves by throwing; the file is
 * handed to save only after the probe has found no problem.
 */
export async function makeFilm(storyboard: Storyboard, tools: FilmTools): Promise<MadeFilm> {
  const { thread, surface, signal, tell, workPath, log } = tools;
  tell('reading', 0, 1);
  const inputs = await tools.inputs();
  const read = await failAs('render_failed', readSources(surface, inputs, PROFILE));
  const inventories = new Map(read.map((inventory) => [inventory.source.id, inventory]));
  const scenes = storyboard.scenes.filter((scene) => scene.include && isThere(scene, inventories));
  const wanted = { ...storyboard, scenes };
  // Asked for before the speaking starts, so that both run at the same time. The answer is awaited
  // only after the narration.
  const designing = askDesigns(wanted, inventories, tools);
  // It is heard once all is spoken.
  designing.catch(() => {});

  const { narrated, isSpoken } = await speakScenes(scenes, tools);
  const designs = await designing;
  signal.throwIfAborted();

  // Room for captions is made only when nobody speaks, because only then do they stand in the
  // picture.
  const { film, copies } = layOut(scenes, inventories, narrated, designs, isSpoken ? 0 : CAPTION_ROOM);
  // Only the first issue is reported, and before a hidden page is opened for the encoder.
  const [issue] = validateTimeline(film.timeline, DEVICE_LIMITS);
  if (issue) throw new VideoProblem(issue.code);

  const encoder = await openFilmEncoder(tools, PROFILE).catch((error) => {
    // Only a browser that can't encode gets a code of its own; other errors pass through
    // unchanged. The encoder closes its own page when opening fails, so this can stay outside the
    // try below.
    throw error instanceof NoEncoder ? new VideoProblem('no_encoder') : error;
  });
  try {
    await failAs('render_failed', draw(film, scenes, inputs, { ...tools, copies, encoder, isSpoken }));
    tell('encode', 0, 1);
    const { totalFrames } = film.timeline;
    const pictures = await encoder.finish();
    signal.throwIfAborted();
    const { width, height, fps, sampleRate } = PROFILE;
    // In samples: 300 frames at 48,000 samples a second and 30 frames a second make 480,000, which
    // is 1,600 for each frame.
    const length = (totalFrames * sampleRate) / fps;
    const title = storyboard.title.trim();
    // The last argument hands over the buffers of the encoded blocks, so treat pictures as given
    // away once this is called.
    await thread.ask(
      'write',
      {
        path: workPath,
        title,
        pictures,
        profile: { width, height, fps },
        sound: { rate: sampleRate, length, clips: film.clips, sounds: film.sounds },
      },
      pictures.blocks.map(({ bytes }) => bytes.buffer),
    );
    const problems = verifyProbe(await thread.ask('probe', workPath), {
      width,
      height,
      fps,
      frames: totalFrames,
    });
    if (problems.length) {
      log(`[slides-video] not as planned: ${problems.join('; ')}`);
      throw new VideoProblem('verify_failed');
    }
    // The last point at which a stop still keeps the film out of the workspace.
    signal.throwIfAborted();
    tell('saving', 0, 1);
    // Has to come before save, which moves the file away from this path.
    const { size } = await stat(workPath);
    const path = await tools.save(`${fileNameFrom(title) || 'Video'}.mp4`, workPath);
    return {
      result: { path, seconds: totalFrames / fps, bytes: size, title },
      // Words that stand in the picture aren't written over it again.
      captions: captionsTrack(isSpoken ? film.cues : [], fps),
    };
  } finally {
    // Runs after success as well. The file has been moved by then, and force makes its absence no
    // error.
    await encoder.close();
    await rm(workPath, { force: true }).catch(() => {});
  }
}

/** A page can have changed since its scenes were planned. */
function isThere(scene: StoryboardScene, inventories: ReadonlyMap<string, SourceInventory>): boolean {
  // A scene is dropped when its source is gone, or when it shows a slide that slideOf no longer
  // finds. Other scenes need only their source.
  const isSlide = scene.visual?.kind === 'slide';
  return inventories.has(scene.sourceId) && (!isSlide || slideOf(scene, inventories) !== undefined);
}

async function askDesigns(
  storyboard: Storyboard,
  inventories: ReadonlyMap<string, SourceInventory>,
  { designMotion }: FilmTools,
): Promise<Map<string, MotionDesign>> {
  const asked = motionDesignTask(storyboard, inventories);
  // The designs are optional: with nothing to ask, a failed request or no reply, the map is empty
  // and each slide is laid out without a design.
  const reply = asked && (await designMotion(asked.task).catch(() => null));
  return reply ? readMotionDesign(reply, storyboard, inventories) : new Map();
}

/** A voice that turns out not to speak the language leaves the film silent. */
async function speakScenes(
  scenes: readonly StoryboardScene[],
  { narrator, thread, signal, tell, log }: FilmTools,
): Promise<{ narrated: Map<string, NarratedPart[]>; isSpoken: boolean }> {
  const how = {
    rate: PROFILE.sampleRate,
    signal,
    tell: (done: number, total: number) => tell('voicing', done, total),
  };
  if (narrator) {
    try {
      return { narrated: await narrate(scenes, narrator, thread, how), isSpoken: true };
    } catch (error) {
      // Comes first, so that a stopped job ends with the reason for its stop and isn't taken for a
      // failed voice.
      signal.throwIfAborted();
      const { code } = error as { code?: unknown };
      log(`[slides-video] no voice: ${String(code ?? (error as Error).message).slice(0, 100)}`);
      // Only an error that means there is no voice falls through to the silent narration below,
      // which does all scenes again from the first, so that no film is half spoken. Any other
      // error ends the job.
      if (!isWithoutVoice(error)) throw new VideoProblem('voice_failed');
    }
  }
  return { narrated: await narrate(scenes, null, thread, how), isSpoken: false };
}

/**
 * What one deck's page has to be changed to before it is filmed, gathered over all scenes that
 * show the deck. The thread's copy task takes it as its plan.
 */
interface DeckCopy {
  order: number[];
  suggested: [slide: number, builds: ClickBuild[]][];
  transitions: [slide: number, transition: string][];
}

/**
 * Turns each scene into what buildTimeline needs, and on the way collects one copy plan for each
 * deck. Sources without slides get no plan, and draw takes the absence of one as the sign to load
 * the page as it is.
 */
function layOut(
  scenes: readonly StoryboardScene[],
  inventories: ReadonlyMap<string, SourceInventory>,
  narrated: ReadonlyMap<string, NarratedPart[]>,
  designs: ReadonlyMap<string, MotionDesign>,
  room: number,
): { film: BuiltFilm; copies: Map<string, DeckCopy> } {
  const copies = new Map<string, DeckCopy>();
  const laidOut = scenes.map((scene, index): FilmScene => {
    const { id, sourceId, visual } = scene;
    const parts = narrated.get(id) ?? [];
    // Compared with the scene just before, not with all earlier ones: for sources A, A, B, A this
    // is true, false, true, true. The first scene has no predecessor and counts as first too.
    const isFirst = scenes[index - 1]?.sourceId !== sourceId;
    const slide = slideOf(scene, inventories);
    // Pauses are left out, so the places in this list count phrases alone. The clicks and marks
    // below refer to phrases by that count.
    const phrases = parts.flatMap((part) => ('text' in part ? part.text : []));
    if (!slide) {
      // The view can only glide within a page that is already showing, so a change of source and a
      // whole image are there at once.
      const ms = isFirst || visual.kind === 'image' ? 0 : MOVE_MS;
      const { image, items = [] } = inventories.get(sourceId)!;
      return {
        id,
        parts,
        clicks: [],
        opening: { ms, sounds: [] },
        open: withRoom(showing(scene, ms), image, parts.length ? room : 0),
        marks:
          visual.kind === 'region' && scene.motion !== 'none' ? spokenItems(items, visual.rect, phrases) : [],
      };
    }
    const design = designs.get(id);
    // Scenes of one deck share a single plan, even when another source is shown between them.
    const copy = copies.get(sourceId) ?? { order: [], suggested: [], transitions: [] };
    copies.set(sourceId, copy);
    copy.order.push(slide.index);
    const builds = scene.motion === 'none' ? [] : slideBuilds(slide, design, phrases);
    if (builds.length) copy.suggested.push([slide.index, builds]);
    // The author's own transition wins; a designed one is used only where the slide has none.
    const chosen = slide.transition ? null : design?.transition;
    if (chosen) copy.transitions.push([slide.index, chosen]);
    // A chosen transition takes the default time and makes no sound, while the slide's own keeps
    // what was read from it. Neither is used for the first scene of a source, which opens at once.
    const turn = chosen ? { ms: MOTION_DEFAULT_TRANSITION_MS, sounds: [] } : slide.plays?.transition;
    return {
      id,
      open: showing(scene, 0),
      parts,
      byItself: slide.plays?.byItself,
      opening: (!isFirst && turn) || AT_ONCE,
      clicks: slide.groups.length ? authoredClicks(slide, phrases) : clicksOf(builds),
    };
  });
  return { film: buildTimeline(laidOut, PROFILE), copies };
}

/** The view reaches further down, so that words at its foot cover nothing. */
function withRoom(command: DirectorCommand, image: SourceInventory['image'], room: number): DirectorCommand {
  // With a room of 0.2, a part 0.5 high becomes 0.6 high. The top edge stays, so all of the extra
  // space is at the foot.
  if (command.cmd === 'view') return { ...command, rect: { ...command.rect, h: command.rect.h * (1 + room) } };
  if (command.cmd !== 'image' || !image || !room) return command;
  return { ...command, rect: { x: 0, y: 0, w: image.width, h: image.height * (1 + room) } };
}

async function draw(
  { timeline, cues }: BuiltFilm,
  scenes: readonly StoryboardScene[],
  inputs: readonly PreparedInput[],
  { ...tools }: FilmTools & { copies: ReadonlyMap<string, DeckCopy>; encoder: FilmEncoder; isSpoken: boolean },
): Promise<void> {
  const { surface, thread, copies, encoder, isSpoken, signal, tell } = tools;
  let shown: string | null = null;

  // Called by renderFrames before each scene. Neighbouring scenes of one source keep the loaded
  // page; a source that returns after another is loaded again from the same plan.
  async function prepare(sceneId: string): Promise<void> {
    const { sourceId } = scenes.find(({ id }) => id === sceneId)!;
    if (sourceId === shown) return;
    shown = sourceId;
    const { ref, prepared } = inputs.find((input) => input.ref.id === sourceId)!;
    const copy = copies.get(sourceId);
    const html = copy ? await thread.ask('copy', { html: prepared, plan: copy }) : prepared;
    const viewport = viewportFor(ref.kind, PROFILE);
    await surface.load(sourceId, html, { viewport, reducedMotion: false });
    // Decks go through their copy and images have nothing to reveal, so this is for the other
    // pages.
    if (!copy && ref.kind !== 'image') await surface.evaluate('revealInPage');
    // Needed after each load and before the first event of the scene, because renderFrames then
    // sends its commands to the page.
    await surface.evaluate('installDirectorInPage', viewport);
  }

  await renderFrames(timeline, {
    surface,
    encoder,
    prepare,
    signal,
    captions: isSpoken ? [] : cues,
    tell: (done, total) => tell('frames', done, total),
  });
}
