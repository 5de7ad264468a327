// Encodes the pictures of a film in a hidden page, whose browser knows how. Pictures are taken one after the other; one
// that stays costs next to nothing.
import { type EncodedPackets, type Size, VIDEO_SCRIPT } from '#shared/motion/video/page-routines.ts';
import type { DesktopHost, HiddenPage } from '../../../platform/host.ts';
import { inTime, runRoutine, staticFile } from '../render/surface.ts';

/** Packets one behind the other. */
export interface PacketBlock {
  bytes: Uint8Array<ArrayBuffer>;
  sizes: number[];
  /** Which of them stand alone. */
  keys: number[];
}

export interface EncodedPictures {
  codec: string;
  description: Uint8Array<ArrayBuffer>;
  blocks: PacketBlock[];
}

export interface FilmEncoder {
  /** Shows a JPEG for so many frames; null shows the last one again. */
  show(picture: Uint8Array | null, frames: number): Promise<void>;
  /** No more can be shown afterwards. */
  finish(): Promise<EncodedPictures>;
  close(): Promise<void>;
}

/** This browser can't encode films. */
export class NoEncoder extends Error {
  override name = 'NoEncoder';
}

/** Browsers encode only in pages with an address of their own. */
const HOST = 'http://encoder.lxhidden.localhost/';
/** In one call, so that a film can be stopped meanwhile. */
const MOST_FRAMES = 150;

export async function openFilmEncoder(
  { openHiddenPage, staticRoot }: { openHiddenPage: DesktopHost['openHiddenPage']; staticRoot: string },
  film: Size & { fps: number },
): Promise<FilmEncoder> {
  let picture: Uint8Array | null = null;
  let shown = 0;
  let codec: EncodedPackets['decoder'];
  const blocks: PacketBlock[] = [];
  const page: HiddenPage = await openHiddenPage({
    width: 64,
    height: 64,
    async answer(url) {
      if (url.endsWith(VIDEO_SCRIPT)) return staticFile(staticRoot, VIDEO_SCRIPT);
      return picture && new Response(new Uint8Array(picture), { headers: { 'content-type': 'image/jpeg' } });
    },
  });
  const close = () => inTime(page.close(), 3000).catch(() => {});

  function keep({ base64, sizes, keys, decoder }: EncodedPackets): void {
    codec ??= decoder;
    if (sizes.length) blocks.push({ bytes: bytesOf(base64), sizes, keys });
  }

  try {
    await inTime(page.load({ url: HOST, html: `<!doctype html><script src="/${VIDEO_SCRIPT}"></script>` }));
    const { width, height, fps } = film;
    if (!(await inTime(runRoutine(page, 'openEncoder', { width, height, fps })))) throw new NoEncoder();
  } catch (error) {
    await close();
    throw error;
  }
  return {
    async show(next, frames) {
      if (next) picture = next;
      for (let left = frames; left > 0; left -= MOST_FRAMES) {
        const address = next && left === frames ? `/picture/${++shown}` : null;
        const part = Math.min(left, MOST_FRAMES);
        keep(await inTime(runRoutine(page, 'encode', { address, frames: part })));
      }
    },
    async finish() {
      keep(await inTime(runRoutine(page, 'endEncoding')));
      if (!codec) throw new Error('no picture was encoded');
      return { codec: codec.codec, description: bytesOf(codec.description), blocks };
    },
    close,
  };
}

/** With a buffer of its own, which can be handed to another thread. */
function bytesOf(base64: string): Uint8Array<ArrayBuffer> {
  return new Uint8Array(Buffer.from(base64, 'base64'));
}
