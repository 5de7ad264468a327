// Shows an explainer for its film, in a hidden page that has the motion player: any moment of it, and its sound as one piece.
// Ground and pictures keep still meanwhile, so that most frames are like the one before.
import type { MotionPlayer, MotionPlayerApi } from '../../explainer/dom/player-api.ts';
import type { ExplainerScript } from '../../explainer/script.ts';
import type { FilmedExplainer, FrameSearch } from '../page-routines.ts';

const SOUND_RATE = 48_000;
/** A turning model and a film within the film have so many pictures a second. */
const PICTURES_A_SECOND = 12;
const SEEKING_MS = 1500;
const STILL_CSS = '.lxm-bokeh i{transform:none!important}.lxm-scene [style*="scale:"]{scale:1!important}';

let player: MotionPlayer | null = null;
let base = '';
let shown = '';
let sound = new Int16Array();

export async function openExplainer(film: FilmedExplainer): Promise<ExplainerScript> {
  const api = (window as { LXMotion?: MotionPlayerApi }).LXMotion!;
  const page = new DOMParser().parseFromString(film.html, 'text/html');
  const script = api.scriptFromPage(page.querySelector('[data-lxm-root]')!);
  base = new URL(film.base, location.href).href;
  const still = document.createElement('style');
  still.textContent = STILL_CSS;
  document.head.append(still);
  document.body.style.margin = '0';
  const { portrait, captions } = film;
  const options = { audioBase: base, portrait, captions, renderMode: true, w3dPixelRatio: 1 };
  player = api.mount(document.body, script, options);
  await player.ready;
  // The stage takes the size of the page.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  return script;
}

/** Answers the next frame that is seen differently, and leaves that one drawn; `end` when there is none. */
export async function nextExplainerFrame({ from, end, fps, step }: FrameSearch): Promise<number> {
  let frame = from + step;
  while (frame < end && !(await drawExplainer(frame / fps))) frame += step;
  return Math.min(frame, end);
}

/** Answers whether another picture is seen than at the last call. */
export async function drawExplainer(seconds: number): Promise<boolean> {
  const { stage, root } = player!;
  player!.render(seconds);
  const scenes = [...stage.querySelectorAll<HTMLElement>('.lxm-scene')].filter(({ hidden }) => !hidden);
  const videos = scenes.flatMap((scene) => [...scene.querySelectorAll('video')]);
  await Promise.all(videos.map(atItsPlace));
  const model = stage.querySelector<HTMLElement>('.lxm-w3d');
  const isTurning = videos.length > 0 || Number(model?.style.opacity || 0) > 0;
  const now = [
    ...scenes.map(({ outerHTML }) => outerHTML.replace(/scale: [\d.]+;?/g, '')),
    root.querySelector('.lxm-caption')?.textContent,
    isTurning ? Math.floor(seconds * PICTURES_A_SECOND) : '',
  ].join('\n');
  const isNew = now !== shown;
  shown = now;
  return isNew;
}

/** Puts the recorded lines where they are said. Answers how many samples there are; 0 when nothing is recorded. */
export async function mixExplainer(): Promise<number> {
  const { scenes, duration } = player!;
  const spoken = scenes.filter(({ sc }) => sc.audio && sc.audio !== 'live');
  const context = new OfflineAudioContext(1, Math.ceil(duration * SOUND_RATE), SOUND_RATE);
  const found = await Promise.all(
    spoken.map(async ({ sc, start, lead }) => {
      const answer = await fetch(new URL(sc.audio!, base));
      if (!answer.ok) return false;
      const source = context.createBufferSource();
      source.buffer = await context.decodeAudioData(await answer.arrayBuffer());
      source.connect(context.destination);
      source.start(start + lead);
      return true;
    }),
  );
  if (!found.includes(true)) return 0;
  const mixed = (await context.startRendering()).getChannelData(0);
  sound = Int16Array.from(mixed, (sample) => Math.max(-1, Math.min(1, sample)) * 0x7fff);
  return sound.length;
}

/** Samples of 16 bits, in base64. */
export function explainerSound(from: number, to: number): string {
  const bytes = new Uint8Array(sound.slice(from, to).buffer);
  let text = '';
  for (let at = 0; at < bytes.length; at += 0x8000)
    text += String.fromCharCode(...bytes.subarray(at, at + 0x8000));
  return btoa(text);
}

/** A film within the film shows its picture a moment after it was told to. */
async function atItsPlace(video: HTMLVideoElement): Promise<void> {
  if (!video.seeking && video.readyState >= 2) return;
  await new Promise<void>((resolve) => {
    const end = () => {
      clearTimeout(late);
      resolve();
    };
    const late = setTimeout(end, SEEKING_MS);
    video.addEventListener(video.seeking ? 'seeked' : 'loadeddata', end, { once: true });
  });
}
