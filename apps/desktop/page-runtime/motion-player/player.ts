// Plays an explainer in an element. What is seen follows from the time alone: `render` draws any moment, and playing only
// moves the time on, by the recorded voice while there is one.
import type { MotionPlayer, MountOptions } from '#shared/motion/explainer/dom/player-api.ts';
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import {
  durationOf,
  type SceneTime,
  sceneIndexAt,
  settledAt,
  timelineOf,
} from '#shared/motion/explainer/timing.ts';
import { captionAt } from './captions.ts';
import { addControls, type Controls } from './controls.ts';
import { make } from './elements.ts';
import { type BuiltScene, buildScene } from './layouts.ts';
import { createNarration } from './narration.ts';
import { drawPart } from './parts.ts';
import { CHANGE_SECONDS, changeScenes, rest } from './scene-changes.ts';

/**
 * The fixed size in pixels in which scenes are laid out. A root 800 pixels wide shows the
 * landscape stage at a scale of 0.5.
 */
export const STAGE = { landscape: { w: 1600, h: 900 }, portrait: { w: 900, h: 1600 } };
/**
 * Longest wait for the fonts, so that `ready` also resolves when they are slow.
 */
const FONTS_MS = 2500;
/** After an answer, before the film goes on. */
const ANSWERED_MS = 1500;
/** So long no window takes for a picture that is seen. */
const UNSEEN_MS = 2000;

/**
 * Builds every scene up front and then only hides, shows and styles them. The functions below
 * share `player.t` as the one current time.
 */
export function mount(host: Element, script: ExplainerScript, options: MountOptions = {}): MotionPlayer {
  const { portrait = false, renderMode = false, audioBase = '', clipSeconds, w3dPixelRatio } = options;
  const size = portrait ? STAGE.portrait : STAGE.landscape;
  const timeline = timelineOf(script, clipSeconds);
  const duration = durationOf(timeline);
  // In render mode the setting of the machine is ignored, so it can't change the pictures.
  const isCalm = !renderMode && matchMedia('(prefers-reduced-motion: reduce)').matches;
  // Holds the timeline's own objects. Nothing is taken out again, so a question once answered
  // doesn't stop the film on a second showing.
  const answered = new Set<SceneTime>();
  const narration = createNarration(timeline, audioBase);

  const canvas = document.createElement('canvas');
  // At most 2 unless the caller sets a ratio: the landscape canvas is then 3200 by 1800 pixels.
  const ratio = w3dPixelRatio ?? Math.min(2, devicePixelRatio || 1);
  canvas.width = Math.round(size.w * ratio);
  canvas.height = Math.round(size.h * ratio);
  const models = make('div', 'lxm-w3d', canvas);
  const lights = make('div', 'lxm-bokeh', make('i'), make('i'), make('i'));
  const stage = make('div', 'lxm-stage', lights, make('div', 'lxm-floor'), models);
  const caption = make('p', 'lxm-caption');
  const root = make('div', `lxm-player${portrait ? ' lxm-portrait' : ''}`, stage, caption);
  root.dataset.theme = script.theme;
  root.lang = options.lang ?? script.lang;
  root.setAttribute('role', 'group');
  root.setAttribute('aria-label', script.title);
  // Runs parallel to `timeline`: the same index means the same scene in both, which `step` and
  // `render` rely on.
  const built = timeline.map((time): BuiltScene => {
    const scene = buildScene(script, time, { base: audioBase });
    for (const answer of scene.answers)
      answer.el.addEventListener('click', () => giveAnswer(time, scene, answer));
    stage.append(scene.el);
    return scene;
  });
  host.append(root);

  const sizes = new ResizeObserver(() =>
    stage.style.setProperty('--lxm-scale', String(root.clientWidth / size.w)),
  );
  sizes.observe(root);

  let frame = 0;
  let last = 0;
  // Seconds of film that went by in playing. Jumps made by `seek` are not counted.
  let played = 0;
  // The highest tenth reported so far, in percent.
  let told = 0;
  let controls: Controls | undefined;
  // Eight hex digits, one id for each mount, so that the reports of one player can be put
  // together.
  const playId = crypto.getRandomValues(new Uint32Array(1))[0]!.toString(16).padStart(8, '0');

  const player: MotionPlayer & { speed: number; captions: boolean } = {
    ready: fontsLoaded().then(showAtRest),
    playing: false,
    t: 0,
    duration,
    voice: true,
    speed: 1,
    captions: options.captions ?? false,
    script,
    root,
    stage,
    scenes: timeline,
    // Within the last 0.05 seconds it starts over from the beginning. `last` is set anew so that
    // the time spent paused isn't added by the first frame.
    play() {
      if (player.playing || renderMode) return;
      if (player.t >= duration - 0.05) player.t = 0;
      player.playing = true;
      root.classList.add('has-played', 'is-playing');
      last = performance.now();
      frame = requestAnimationFrame(step);
      controls?.update();
    },
    // Pauses the videos of all scenes, not just the current one, since a scene that has just gone
    // may still have one running.
    pause() {
      cancelAnimationFrame(frame);
      player.playing = false;
      root.classList.remove('is-playing');
      narration.pause();
      for (const { picture } of built) picture?.video?.pause();
      controls?.update();
    },
    // Pausing first lets go of the clip and makes `drawScene` set videos to the exact place.
    // Playing then resumes from there, unless the caller wants it to stay paused.
    seek(seconds, staysPaused = false) {
      const wasPlaying = player.playing;
      player.pause();
      player.render(Math.min(duration, Math.max(0, seconds)));
      if (wasPlaying && !staysPaused) player.play();
    },
    render,
    // Called through `player`, so whoever replaces this method also receives the watch reports.
    _emit(event, extra = {}) {
      window.postMessage({ source: 'lx-motion', type: event, ...extra }, '*');
    },
  };

  /** The film waits at a question until somebody has answered it. */
  function step(now: number): void {
    // Nothing was drawn while nobody could see the film: it goes on where it was last seen.
    const wasUnseen = now - last > UNSEEN_MS;
    // Lets go of the clip, which may have run on unseen. `follow` then puts it back to the film's
    // place before it plays.
    if (wasUnseen) narration.pause();
    // Film time for this frame: 16 ms at speed 1.5 moves it on by 0.024 seconds.
    const passed = wasUnseen ? 0 : ((now - last) / 1000) * player.speed;
    last = now;
    const time = timeline[sceneIndexAt(timeline, player.t)];
    if (!time) return;
    const asksAt = time.start + time.lead + time.speech + 0.4;
    const isAsking =
      built[timeline.indexOf(time)]!.answers.length > 0 && !answered.has(time) && player.t >= asksAt;
    const spoken = isAsking ? null : narration.follow(time, player.t, player.speed, !player.voice);
    // While a question waits, time stands still. Otherwise the voice sets the time if it is
    // sounding, and the frame clock does if not.
    const next = isAsking ? player.t : (spoken ?? player.t + passed);
    // The clip can lie a little behind the picture and move time back. Such steps count as
    // nothing.
    if (!isAsking) played += Math.max(0, next - player.t);
    render(Math.min(duration, next));
    report();
    // Asks for another frame only while still playing, so a pause made during this step isn't
    // undone.
    if (player.t >= duration) player.pause();
    else if (player.playing) frame = requestAnimationFrame(step);
  }

  // Marks the right answers whichever was chosen, and the chosen one if it is wrong. The delay
  // leaves time to see the marks. A second click is harmless, as the set takes a scene once.
  function giveAnswer(time: SceneTime, scene: BuiltScene, chosen: BuiltScene['answers'][0]): void {
    for (const { el, isRight } of scene.answers) {
      el.classList.toggle('is-right', isRight);
      el.classList.toggle('is-wrong', el === chosen.el && !isRight);
    }
    setTimeout(() => answered.add(time), ANSWERED_MS);
  }

  /** Before anybody has played it, a film shows what its first scene will come to. */
  function showAtRest(): void {
    // Runs at mounting and again once the fonts are there. If the film has been started or moved
    // by then, the second run only redraws its current moment.
    const [first] = timeline;
    const isUntouched = player.t === 0 && !player.playing && !renderMode;
    player.render(isUntouched && first ? settledAt(first) : player.t);
    if (!isUntouched) return;
    // `render` has set the time to the settled moment. Back at 0, the first play starts from the
    // beginning although a later picture is on show.
    player.t = 0;
    controls?.update();
  }

  function render(seconds: number): void {
    player.t = seconds;
    const index = sceneIndexAt(timeline, seconds);
    const time = timeline[index];
    if (!time) return;
    // The first scene has nothing to come from, and calm mode skips changes: both count as done.
    // Otherwise 0.3 seconds into a scene gives 0.4.
    const done = index && !isCalm ? (seconds - time.start) / CHANGE_SECONDS : 1;
    const going = done < 1 ? built[index - 1] : undefined;
    for (const scene of built) scene.el.hidden = scene !== built[index] && scene !== going;
    drawScene(built[index]!, time, seconds);
    if (going) {
      // The scene that goes is drawn with its own start, past its end, so its parts stay as they
      // had come to rest.
      drawScene(going, timeline[index - 1]!, seconds);
      changeScenes(time.sc.transition, built[index]!.el, going.el, done);
    } else rest(built[index]!.el);
    // Must come after the change, because it reads the opacity which that has just set on the
    // scene.
    drawModel(built[index]!, seconds - time.start);
    for (const [light, el] of [...lights.children].entries()) {
      // Follows from the time alone, like the rest. Each light turns more slowly than the one
      // before and starts at another angle.
      const turn = seconds / (9 + light * 4) + light * 2;
      (el as HTMLElement).style.transform =
        `translate(${Math.sin(turn) * 60}px, ${Math.cos(turn * 0.8) * 40}px)`;
    }
    const isHeard = player.voice && time.sc.audio && time.sc.audio !== 'live';
    // Without a voice to hear, captions come by themselves. In render mode they appear only when
    // asked for.
    const isRead = player.captions || (!renderMode && !isHeard);
    caption.textContent = isRead ? captionAt(time, seconds) : '';
    controls?.update();
  }

  // In calm mode a part jumps from absent to finished: nine seconds after its cue is beyond the
  // longest entrance, 1.3 seconds.
  function drawScene({ parts, picture }: BuiltScene, { start, dur }: SceneTime, seconds: number): void {
    const within = seconds - start;
    for (const part of parts) drawPart(part, isCalm ? (within >= part.at ? part.at + 9 : 0) : within);
    // Grows by 3.5% over the scene. It uses `scale` and not `transform`, which the entrance of a
    // part on the same element writes to.
    if (picture && !isCalm) picture.el.style.scale = String(1 + (0.035 * Math.min(within, dur)) / dur);
    const { video } = picture ?? {};
    if (!video) return;
    // Stops just short of the end: a film of 5 seconds in a longer scene stays at 4.95. Until the
    // video knows its length, the scene's length stands in.
    const place = Math.min(Math.max(0, within), (video.duration || dur) - 0.05);
    // Paused, the exact picture is wanted. While playing, small drift is left alone, since each
    // jump would make the video stutter.
    if (!player.playing || Math.abs(video.currentTime - place) > 0.35) video.currentTime = place;
    if (player.playing && video.paused) void video.play().catch(() => {});
  }

  // All scenes share one canvas, so it is cleared each time, and during a change only the coming
  // scene's model is drawn.
  function drawModel({ picture, el }: BuiltScene, within: number): void {
    const model = picture?.model;
    const context = canvas.getContext('2d');
    if (!context) return;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    context.clearRect(0, 0, size.w, size.h);
    // The canvas lies outside the scene's element, so the scene's own fade has to be multiplied
    // in. An empty opacity counts as 1.
    models.style.opacity = model
      ? String(Math.min(1, Math.max(0, (within - model.at) / 0.6)) * Number(el.style.opacity || 1))
      : '0';
    if (model) model.view.draw(context, placeOn(stage, model.box), within);
  }

  // Reports each tenth once: 27 of 60 seconds gives 40. Going back repeats nothing, and a jump
  // ahead skips the tenths between.
  function report(): void {
    const pct = Math.floor((player.t / duration) * 10) * 10;
    if (pct <= told) return;
    told = pct;
    player._emit('watch', {
      play: playId,
      pct,
      durationSec: Math.round(duration),
      playedSec: Math.round(played),
      scenes: timeline.length,
      narrated: timeline.some(({ sc }) => Boolean(sc.audio)),
      voice: player.voice,
      captions: player.captions,
      speed: player.speed,
    });
  }

  releases.set(player, () => {
    player.pause();
    narration.end();
    sizes.disconnect();
    root.remove();
  });
  // In render mode `controls` stays undefined, hence the optional calls above.
  if (!renderMode) controls = addControls(player);
  showAtRest();
  return player;
}

/**
 * The entry is deleted after use, so releasing a player twice does nothing the second time.
 */
export function releasePlayer(player: MotionPlayer): void {
  releases.get(player)?.();
  releases.delete(player);
}

const releases = new WeakMap<MotionPlayer, () => void>();

/** In pixels of the stage, however large it is shown. */
function placeOn(stage: HTMLElement, box: HTMLElement): { x: number; y: number; w: number; h: number } {
  // Adds up offsets from parent to parent until the stage. Offsets ignore transforms, so neither
  // the scale of the stage nor an entrance under way shifts the result.
  let [x, y] = [0, 0];
  for (let el: HTMLElement | null = box; el && el !== stage; el = el.offsetParent as HTMLElement | null) {
    x += el.offsetLeft;
    y += el.offsetTop;
  }
  return { x, y, w: box.offsetWidth, h: box.offsetHeight };
}

/**
 * Goes on after whichever comes first, the fonts or the time limit. A font that fails to load is
 * swallowed, so `ready` isn't rejected by it.
 */
async function fontsLoaded(): Promise<void> {
  const late = new Promise((resolve) => setTimeout(resolve, FONTS_MS));
  const loading = ['600 64px Fraunces', '700 64px Fraunces'].map((font) => document.fonts.load(font));
  await Promise.race([Promise.all(loading).catch(() => {}), late]);
}
