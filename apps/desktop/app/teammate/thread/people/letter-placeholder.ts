// Some accounts have a picture that is only a letter on a flat field. It is told by its pixels: two colours, and what lies
// between them where the letter's edges are smooth.

/** Red, green and blue, 0 to 255. */
export type Rgb = readonly [number, number, number];

const SIDE = 40;
/** Colours that are no farther apart are the same to the eye. */
const NEAR = 28;

/** A picture that may not be read is none. */
export function imageIsLetterPlaceholder(image: HTMLImageElement): boolean {
  if (!image.naturalWidth || !image.naturalHeight) return false;
  try {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = SIDE;
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) return false;
    context.drawImage(image, 0, 0, SIDE, SIDE);
    return isLetterPlaceholder(context.getImageData(0, 0, SIDE, SIDE).data);
  } catch {
    return false;
  }
}

export function isLetterPlaceholder(rgba: ArrayLike<number>): boolean {
  const colours: Rgb[] = [];
  for (let at = 0; at + 3 < rgba.length; at += 4) {
    if (rgba[at + 3]! >= 200) colours.push([rgba[at]!, rgba[at + 1]!, rgba[at + 2]!]);
  }
  if (colours.length < 64 || colours.length < (rgba.length / 4) * 0.9) return false;
  const field = dominant(colours)!;
  const rest = colours.filter((colour) => distance(colour, field) > NEAR);
  const fieldShare = 1 - rest.length / colours.length;
  if (fieldShare < 0.5) return false;
  const letter = dominant(rest);
  if (!letter) return true;
  if (distance(letter, field) < 2 * NEAR) return false;
  const share = (some: readonly Rgb[]): number => some.length / colours.length;
  const letterShare = share(rest.filter((colour) => distance(colour, letter) <= NEAR));
  const blendShare = share(colours.filter((colour) => distToSegment(colour, field, letter) <= NEAR));
  return fieldShare + letterShare >= 0.75 && blendShare >= 0.985;
}

/** The mean of the colours that are most alike; null without any. */
export function dominant(colours: readonly Rgb[]): Rgb | null {
  const buckets = new Map<number, { count: number; sum: [number, number, number] }>();
  for (const [red, green, blue] of colours) {
    const key = ((red >> 4) << 8) | ((green >> 4) << 4) | (blue >> 4);
    let bucket = buckets.get(key);
    if (!bucket) buckets.set(key, (bucket = { count: 0, sum: [0, 0, 0] }));
    bucket.count += 1;
    bucket.sum[0] += red;
    bucket.sum[1] += green;
    bucket.sum[2] += blue;
  }
  let most: { count: number; sum: [number, number, number] } | null = null;
  for (const bucket of buckets.values()) if (!most || bucket.count > most.count) most = bucket;
  return most && [most.sum[0] / most.count, most.sum[1] / most.count, most.sum[2] / most.count];
}

export function distToSegment(colour: Rgb, a: Rgb, b: Rgb): number {
  const along = [b[0] - a[0], b[1] - a[1], b[2] - a[2]] as const;
  const length = along[0] ** 2 + along[1] ** 2 + along[2] ** 2;
  if (!length) return distance(colour, a);
  const dot = (colour[0] - a[0]) * along[0] + (colour[1] - a[1]) * along[1] + (colour[2] - a[2]) * along[2];
  const part = Math.min(1, Math.max(0, dot / length));
  return distance(colour, [a[0] + part * along[0], a[1] + part * along[1], a[2] + part * along[2]]);
}

function distance(a: Rgb, b: Rgb): number {
  return Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
}
