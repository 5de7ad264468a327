// Encodes the pictures of a film as H.264, in a hidden page of its own. Their colours are converted here: what an encoder
// makes of a canvas by itself has a range that players show too dark or too pale.
import type { EncodedPackets, Size } from '../page-routines.ts';

/**
 * Tried in this order; the first that the browser supports is used.
 */
const CODECS = ['avc1.640028', 'avc1.42E028'];
const BITRATE = 6_000_000;
const KEY_EVERY_SECONDS = 4;
/**
 * With this many pictures waiting in the encoder, `encode` pauses, so that raw pictures don't pile
 * up in memory.
 */
const MOST_WAITING = 6;
const COLOURS = { primaries: 'bt709', transfer: 'bt709', matrix: 'bt709', fullRange: false } as const;

let film: (Size & { fps: number }) | null = null;
let encoder: VideoEncoder | null = null;
let failure: Error | null = null;
/**
 * Stays between calls: `encode` without an address films the same picture again, without fetching
 * or converting it.
 */
let picture = new Uint8Array();
/**
 * Counts through the whole film, not one call, so that times and key frames go on where the last
 * call ended.
 */
let frame = 0;
/**
 * Filled by `keep` whenever the encoder has a packet, and emptied by `taken`.
 */
let ready: { bytes: Uint8Array; isKey: boolean }[] = [];
let decoder: EncodedPackets['decoder'];

/**
 * Has to answer true before `encode` is called, which relies on `film` and `encoder` being set.
 * False means that the browser has no encoder or supports neither codec; nothing is set then.
 */
export async function openEncoder(wanted: Size & { fps: number }): Promise<boolean> {
  if (typeof VideoEncoder !== 'function') return false;
  for (const codec of CODECS) {
    const config: VideoEncoderConfig = {
      codec,
      width: wanted.width,
      height: wanted.height,
      framerate: wanted.fps,
      bitrate: BITRATE,
      latencyMode: 'quality',
      avc: { format: 'avc' },
    };
    // A configuration that the browser rejects outright counts as unsupported, so that the next
    // codec still gets its turn.
    const { supported } = await VideoEncoder.isConfigSupported(config).catch(() => ({ supported: false }));
    if (!supported) continue;
    film = wanted;
    // This callback runs outside any call of ours, so the error is put by; the next check in
    // `encode` or `endEncoding` throws it.
    encoder = new VideoEncoder({ output: keep, error: (error) => (failure = error) });
    encoder.configure(config);
    return true;
  }
  return false;
}

/**
 * Adds the picture at the address, or the last one again for null, as so many frames. The first
 * call needs an address.
 */
export async function encode({
  address,
  frames,
}: {
  address: string | null;
  frames: number;
}): Promise<EncodedPackets> {
  const { width, height, fps } = film!;
  if (address) picture = await picturePlanes(address);
  for (let count = 0; count < frames; count++, frame++) {
    while (!failure && encoder!.encodeQueueSize >= MOST_WAITING)
      await new Promise((resolve) => encoder!.addEventListener('dequeue', resolve, { once: true }));
    if (failure) throw failure;
    // Each time is reckoned from the frame's number, in microseconds, so that rounding doesn't add
    // up: at 30 frames a second, frame 3 is at 100000, where three durations of 33333 would give
    // 99999.
    const shown = new VideoFrame(picture, {
      format: 'I420',
      codedWidth: width,
      codedHeight: height,
      colorSpace: COLOURS,
      timestamp: Math.round((frame * 1_000_000) / fps),
      duration: Math.round(1_000_000 / fps),
    });
    // At 30 frames a second, frames 0, 120, 240 and so on can be decoded without those before
    // them.
    encoder!.encode(shown, { keyFrame: frame % (KEY_EVERY_SECONDS * fps) === 0 });
    // The encoder has its own hold on the picture by now; ours would keep memory until it is
    // closed.
    shown.close();
  }
  // The encoder works on its own time, so these packets may be fewer than the frames just given;
  // the rest come with a later call or with `endEncoding`.
  return taken();
}

/**
 * Flushing brings out the packets that still wait, so it must come before closing. Nothing can be
 * encoded afterwards.
 */
export async function endEncoding(): Promise<EncodedPackets> {
  await encoder!.flush();
  if (failure) throw failure;
  encoder!.close();
  return taken();
}

function keep(chunk: EncodedVideoChunk, about?: EncodedVideoChunkMetadata): void {
  const bytes = new Uint8Array(chunk.byteLength);
  chunk.copyTo(bytes);
  ready.push({ bytes, isKey: chunk.type === 'key' });
  const { codec, description } = about?.decoderConfig ?? {};
  // Only some packets come with a description of the decoder; the first complete one is kept for
  // the film.
  if (codec && description) decoder ??= { codec, description: base64Of(bytesOf(description)) };
}

function taken(): EncodedPackets {
  const packets = ready;
  ready = [];
  // All packets are joined into one text, and the sizes tell where to cut it. Packets of 500, 80
  // and 90 bytes of which the first is a key give sizes 500, 80, 90 and keys 0; keys count within
  // this answer, not within the film.
  const all = new Uint8Array(packets.reduce((sum, { bytes }) => sum + bytes.length, 0));
  let at = 0;
  for (const { bytes } of packets) {
    all.set(bytes, at);
    at += bytes.length;
  }
  const told = decoder;
  return {
    base64: base64Of(all),
    sizes: packets.map(({ bytes }) => bytes.length),
    keys: packets.flatMap(({ isKey }, index) => (isKey ? index : [])),
    ...(told && { decoder: told }),
  };
}

/** A JPEG as its planes, in the colours of films. */
async function picturePlanes(address: string): Promise<Uint8Array<ArrayBuffer>> {
  const data = await (await fetch(address)).arrayBuffer();
  const decoder = new ImageDecoder({ data, type: 'image/jpeg' });
  const { image } = await decoder.decode();
  const { format, codedWidth: width, codedHeight: height, colorSpace } = image;
  const rect = { x: 0, y: 0, width, height };
  // Only full-range BT.601 planes with halved colours fit `convertPlanes`. For anything else the
  // browser is asked for red, green, blue and alpha, four bytes a dot.
  const isPlain = format === 'I420' && colorSpace.fullRange && colorSpace.matrix === 'smpte170m';
  const how: VideoFrameCopyToOptions = isPlain ? { rect } : { rect, format: 'RGBA' };
  const bytes = new Uint8Array(image.allocationSize(how));
  await image.copyTo(bytes, how);
  image.close();
  decoder.close();
  return isPlain ? convertPlanes(bytes, width, height) : limitedPlanes(bytes, width, height);
}

/**
 * The same for the planes of a JPEG (BT.601 in its full range), in place. That is several times faster than going by red,
 * green and blue.
 */
export function convertPlanes(
  planes: Uint8Array<ArrayBuffer>,
  width: number,
  height: number,
): Uint8Array<ArrayBuffer> {
  // Odd sizes round up: 5 dots across have 3 of colour, and the last of them covers a single
  // column.
  const [across, down] = [Math.ceil(width / 2), Math.ceil(height / 2)];
  const [blue, red] = [width * height, width * height + across * down];
  for (let y = 0; y < down; y++) {
    const rows = Math.min(2, height - 2 * y);
    for (let x = 0; x < across; x++) {
      const at = y * across + x;
      const b = planes[blue + at]! - 128;
      const r = planes[red + at]! - 128;
      // The two standards weigh colours differently, so light shifts with blue and red too. The
      // half above 16 rounds, as storing into bytes cuts off fractions: white is 16.5 + 0.858824 ×
      // 255 = 235.5, stored as 235.
      const light = 16.5 - 0.101502 * b - 0.182659 * r;
      const columns = Math.min(2, width - 2 * x);
      for (let row = 0; row < rows; row++) {
        const dot = (2 * y + row) * width + 2 * x;
        for (let column = 0; column < columns; column++)
          planes[dot + column] = clamped(light + 0.858824 * planes[dot + column]!);
      }
      // Both lines need the old blue and red, which were copied to `b` and `r` before being
      // overwritten here.
      planes[blue + at] = clamped(128.5 + 0.894804 * b + 0.100684 * r);
      planes[red + at] = clamped(128.5 + 0.065926 * b + 0.900679 * r);
    }
  }
  return planes;
}

/** A JPEG can hold colours that there aren't. */
function clamped(value: number): number {
  // Without this a byte array would wrap round: 260 would be stored as 4.
  return Math.min(240, Math.max(16, value));
}

/** Red, green and blue as BT.709 in its limited range: a plane of light, and two of colour for each four dots. */
export function limitedPlanes(
  dots: Uint8Array | Uint8ClampedArray,
  width: number,
  height: number,
): Uint8Array<ArrayBuffer> {
  const [across, down] = [Math.ceil(width / 2), Math.ceil(height / 2)];
  const planes = new Uint8Array(width * height + 2 * across * down);
  // Pure red gives 16.5 + 0.182586 × 255 = 63.06, stored as 63. The weights add up to 0.858824, so
  // light stays within 16 to 235 without clamping.
  for (let at = 0, dot = 0; at < width * height; at++, dot += 4)
    planes[at] = 16.5 + 0.182586 * dots[dot]! + 0.614231 * dots[dot + 1]! + 0.062007 * dots[dot + 2]!;
  const [blue, red] = [width * height, width * height + across * down];
  for (let y = 0; y < down; y++) {
    const above = 2 * y * width;
    // With an odd height the last row stands in for the missing one below, as the last column does
    // for `right`, so there are always four dots to average.
    const below = Math.min(2 * y + 1, height - 1) * width;
    for (let x = 0; x < across; x++) {
      const right = Math.min(2 * x + 1, width - 1);
      const [a, b, c, d] = [(above + 2 * x) * 4, (above + right) * 4, (below + 2 * x) * 4, (below + right) * 4];
      const r = (dots[a]! + dots[b]! + dots[c]! + dots[d]!) / 4;
      const g = (dots[a + 1]! + dots[b + 1]! + dots[c + 1]! + dots[d + 1]!) / 4;
      const l = (dots[a + 2]! + dots[b + 2]! + dots[c + 2]! + dots[d + 2]!) / 4;
      // The three weights add up to nothing, so any grey comes out as 128, which is no colour.
      planes[blue + y * across + x] = 128.5 - 0.100644 * r - 0.338572 * g + 0.439216 * l;
      planes[red + y * across + x] = 128.5 + 0.439216 * r - 0.398942 * g - 0.040274 * l;
    }
  }
  return planes;
}

/**
 * A view may cover just a part of its buffer, so its offset and length have to come along.
 */
function bytesOf(source: AllowSharedBufferSource): Uint8Array {
  return ArrayBuffer.isView(source)
    ? new Uint8Array(source.buffer, source.byteOffset, source.byteLength)
    : new Uint8Array(source);
}

function base64Of(bytes: Uint8Array): string {
  let text = '';
  // Each byte becomes an argument of the call, and engines limit how many there may be; hence
  // pieces of 32768.
  for (let at = 0; at < bytes.length; at += 0x8000)
    text += String.fromCharCode(...bytes.subarray(at, at + 0x8000));
  return btoa(text);
}
