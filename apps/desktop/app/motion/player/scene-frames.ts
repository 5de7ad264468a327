// Still frames of an explainer's scenes, as the player draws them: taken from a player that is on screen, or drawn unseen.
import type { MotionPlayer, MotionPlayerApi } from '#shared/motion/explainer/dom/player-api.ts';
import type { LiveDto } from '#shared/motion/explainer/live-reading.ts';
import { playerScript } from '#shared/motion/explainer/player-script.ts';
import { settledAt } from '#shared/motion/explainer/timing.ts';
import { releasePlayer } from './load-runtime.ts';
import './scene-still.css';

export interface SceneFrame {
  id: string;
  node: HTMLElement;
}

const STILL_WIDTH = 400;
const QUALITY = 0.8;
const HOST =
  'position:fixed;inset:0 auto auto -20000px;inline-size:960px;block-size:540px;visibility:hidden;pointer-events:none';
/** The unseen player is this much smaller than the stage it is designed for. */
const SMALLER = 960 / 1600;

/** For a list of stills: how much smaller than the stage each is shown. */
export function setStillScale(list: HTMLElement, scale: number): void {
  list.style.setProperty('--vlb-ts', String(scale));
}

/** Shows the scene as the player's stage does now, and stays so. */
export function cloneSceneFrame(player: MotionPlayer, sceneId: string, theme: string): HTMLElement {
  const stage = player.stage.cloneNode(false) as HTMLElement;
  // The other scenes aren't copied first: a long explainer has many.
  for (const part of player.stage.children) {
    const isOther = part.matches('.lxm-scene') && (part as HTMLElement).dataset.scene !== sceneId;
    if (!isOther) stage.append(part.cloneNode(true));
  }
  const model = threeDStill(player);
  for (const layer of stage.querySelectorAll('.lxm-floor, .lxm-w3d, .lxm-bokeh')) layer.remove();
  for (const video of stage.querySelectorAll<HTMLVideoElement>('.lxm-film video')) {
    const still = filmStill(video, player, sceneId);
    if (still) video.replaceWith(still);
    else video.remove();
  }
  if (model) stage.prepend(model);
  stage.style.removeProperty('--lxm-scale');
  const frame = document.createElement('div');
  frame.className = `lxm-player vlb-thumb-player${model ? ' w3d-on' : ''}`;
  frame.dataset.theme = theme;
  frame.setAttribute('aria-hidden', 'true');
  frame.append(stage);
  return frame;
}

/** `copied` stands in a copy of the stage, where films show nothing. */
export function filmStill(
  copied: HTMLVideoElement,
  player: MotionPlayer,
  sceneId: string,
): HTMLImageElement | null {
  if (copied.poster) return stillOf(copied.poster, 'vlb-film-still');
  const live = [...player.stage.querySelectorAll<HTMLVideoElement>('.lxm-film video')].find(
    (video) => video.closest<HTMLElement>('.lxm-scene')?.dataset.scene === sceneId,
  );
  if (!live || live.readyState < 2 || !live.videoWidth) return null;
  return drawnStill(live, live.videoWidth, live.videoHeight, 'vlb-film-still');
}

/** The layer of the models; null while it shows nothing. */
export function threeDStill({ stage, root }: MotionPlayer): HTMLImageElement | null {
  const layer = stage.querySelector<HTMLElement>('.lxm-w3d') ?? root.querySelector<HTMLElement>('.lxm-w3d');
  const canvas = layer?.querySelector('canvas');
  if (!layer || !canvas?.width) return null;
  const opacity = Number(layer.style.opacity || getComputedStyle(layer).opacity);
  if (!(opacity > 0.02)) return null;
  // The models stand on nothing, and a still can't be seen through.
  const ground = getComputedStyle(stage).backgroundColor;
  const still = drawnStill(canvas, canvas.width, canvas.height, 'vlb-still3d', ground);
  if (still) still.style.opacity = String(opacity);
  return still;
}

/** One for each scene, the first `max` when that is given. */
export async function drawSceneFrames(
  runtime: MotionPlayerApi,
  dto: LiveDto,
  { narrated, max }: { narrated?: boolean; max?: number } = {},
): Promise<SceneFrame[]> {
  if (dto.scenes.length === 0) return [];
  const host = document.createElement('div');
  host.style.cssText = HOST;
  host.setAttribute('aria-hidden', 'true');
  document.body.append(host);
  let player: MotionPlayer | null = null;
  try {
    const { script, clipSeconds } = playerScript(dto, { narrated });
    player = runtime.mount(host, script, {
      lang: script.lang,
      captions: false,
      renderMode: true,
      portrait: false,
      clipSeconds,
      w3dPixelRatio: SMALLER * Math.min(window.devicePixelRatio || 1, 2),
    });
    await player.ready;
    const frames: SceneFrame[] = [];
    for (const [at, time] of player.scenes.slice(0, max).entries()) {
      player.render(settledAt(time));
      const { id } = script.scenes[at]!;
      frames.push({ id, node: cloneSceneFrame(player, id, script.theme) });
    }
    return frames;
  } finally {
    releasePlayer(runtime, player);
    host.remove();
  }
}

/** The picture may not be read, such as a film from elsewhere. */
function drawnStill(
  source: HTMLVideoElement | HTMLCanvasElement,
  width: number,
  height: number,
  className: string,
  ground = '#000',
): HTMLImageElement | null {
  try {
    const canvas = document.createElement('canvas');
    canvas.width = STILL_WIDTH;
    canvas.height = Math.round((STILL_WIDTH * height) / width);
    const context = canvas.getContext('2d')!;
    context.fillStyle = ground;
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.drawImage(source, 0, 0, canvas.width, canvas.height);
    return stillOf(canvas.toDataURL('image/jpeg', QUALITY), className);
  } catch {
    return null;
  }
}

function stillOf(src: string, className: string): HTMLImageElement {
  const still = new Image();
  still.className = className;
  still.alt = '';
  still.src = src;
  still.style.cssText = 'position:absolute;inset:0;inline-size:100%;block-size:100%;object-fit:cover';
  return still;
}
