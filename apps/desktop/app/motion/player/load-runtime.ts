// Brings the motion player into this window, once. Its files stay for as long as the window lives.
import type { MotionPlayer, MotionPlayerApi } from '#shared/motion/explainer/dom/player-api.ts';
import { MOTION_PLAYER_FILES } from '#shared/motion/explainer/player-files.ts';
import { createLogger } from '../../core/log/logger.ts';
import { pause } from '../../core/pause.ts';

const FONTS_MS = 2500;

const log = createLogger('motion');
let loading: Promise<MotionPlayerApi> | null = null;

/** Fails when the player can't be had; the next call tries again. */
export async function loadMotionRuntime({
  extraStylesheets = [],
}: {
  extraStylesheets?: readonly string[];
} = {}): Promise<MotionPlayerApi> {
  const extras = extraStylesheets.map(addStylesheet);
  const here = installed();
  if (here) return here;
  loading ??= load(extras).catch((error) => {
    loading = null;
    log.warn('[motion-runtime] load failed', String(error));
    throw error;
  });
  return loading;
}

/** Once in a document. Settles when it is there, or can't be had. */
export function addStylesheet(href: string): Promise<void> {
  if ([...document.head.querySelectorAll('link')].some((link) => link.getAttribute('href') === href))
    return Promise.resolve();
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.href = href;
  return new Promise((resolve) => {
    link.onload = () => resolve();
    link.onerror = () => {
      log.warn('[motion-runtime] stylesheet failed', href.slice(0, 60));
      link.remove();
      resolve();
    };
    document.head.append(link);
  });
}

/** Once in a document; scripts run in the order in which they were added. */
export function addScript(src: string): Promise<void> {
  if ([...document.scripts].some((script) => script.getAttribute('src') === src)) return Promise.resolve();
  const script = document.createElement('script');
  script.async = false;
  script.src = src;
  return new Promise((resolve, reject) => {
    script.onload = () => resolve();
    script.onerror = () => {
      script.remove();
      reject(new Error(`script ${src}`));
    };
    document.head.append(script);
  });
}

/** Ends a player and takes it off the screen. */
export function releasePlayer(runtime: MotionPlayerApi | null, player: MotionPlayer | null | undefined): void {
  if (player) runtime?.releasePlayer?.(player);
}

async function load(extras: readonly Promise<void>[]): Promise<MotionPlayerApi> {
  const { css, icons, script } = MOTION_PLAYER_FILES;
  await Promise.all([addStylesheet(css), ...extras, addScript(icons), addScript(script)]);
  await fontsLoaded();
  const runtime = installed();
  if (!runtime) throw new Error('the player did not load');
  return runtime;
}

function installed(): MotionPlayerApi | null {
  const { LXMotion } = window as { LXMotion?: MotionPlayerApi };
  return LXMotion?.__v1 ? LXMotion : null;
}

async function fontsLoaded(): Promise<void> {
  const wanted = ['600 64px Fraunces', '700 64px Fraunces'].map((font) => document.fonts?.load(font));
  const late = pause(FONTS_MS);
  await Promise.race([Promise.all(wanted).catch(() => {}), late]);
}
