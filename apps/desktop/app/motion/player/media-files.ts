// Where an explainer's clips, films and pictures can be played from. Its page names them beside itself; the service gives
// their bytes to those who may see them, so each is fetched once and kept for the life of the window.
import { encodeMediaPath } from '#shared/files/media-address.ts';
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import { decoded } from '#shared/text/decoded.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

const log = createLogger('motion');
const addresses = new Map<string, Promise<string | null>>();

/** Null when there is no such file; the next call asks again. */
export function mediaBlobUrl(key: string): Promise<string | null> {
  const known = addresses.get(key);
  if (known) return known;
  const address = fetchFile(key).then((url) => {
    if (!url) addresses.delete(key);
    return url;
  });
  addresses.set(key, address);
  return address;
}

/** `reference` is a whole address, or a file in the explainer's folder. Null for what lies outside it. */
export async function explainerFileUrl(folder: string, reference: string | undefined): Promise<string | null> {
  if (!reference) return null;
  if (/^(?:blob|data|https?):/.test(reference)) return reference;
  const path = decoded(reference.replace(/^\.\//, ''));
  if (path.includes('..') || path.startsWith('/')) return null;
  return mediaBlobUrl(folder ? `${folder}/${path}` : path);
}

/** A copy that can be played: what can't be had is left out. */
export async function withClips(script: ExplainerScript, folder: string): Promise<ExplainerScript> {
  const copy = structuredClone(script);
  const fileUrl = (reference: string | undefined) => explainerFileUrl(folder, reference);
  await Promise.all(
    copy.scenes.map(async (scene) => {
      if (!scene.audio || scene.audio === 'live') return;
      const url = await fileUrl(scene.audio);
      if (url) scene.audio = url;
      else delete scene.audio;
    }),
  );
  await Promise.all(
    copy.scenes.map(async (scene) => {
      const { film } = scene;
      if (!film) return;
      const [src, poster] = await Promise.all([fileUrl(film.src), fileUrl(film.poster)]);
      delete film.poster;
      if (src) scene.film = { ...film, src, ...(poster ? { poster } : {}) };
      else delete scene.film;
    }),
  );
  await Promise.all(
    Object.values(copy.worlds ?? {}).map(async (world) => {
      const [heights, texture] = await Promise.all([fileUrl(world.heights), fileUrl(world.texture)]);
      if (heights) world.heights = heights;
      if (texture) world.texture = texture;
    }),
  );
  return copy;
}

async function fetchFile(key: string): Promise<string | null> {
  try {
    const address = `${apiBase()}/media/raw/${encodeMediaPath(key)}`;
    const response = await fetch(address, { credentials: 'include', headers: credentialHeaders() });
    return response.ok ? URL.createObjectURL(await response.blob()) : null;
  } catch (error) {
    log.warn('[motion-files] fetch failed', error);
    return null;
  }
}
