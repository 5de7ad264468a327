// When and with what a photo was taken, as the camera has written it into the file.

export interface PictureFacts {
  /** The wall-clock time of the camera, as if it were UTC. */
  takenMs?: number;
  /** "phone", "camera", "tablet", "gopro", "drone" or "scanner". */
  device?: string;
}

const MAKE = 0x010f;
const MODEL = 0x0110;
const CHANGED = 0x0132;
const MORE = 0x8769;
const TAKEN = 0x9003;
const MOST_TAGS = 200;

const DEVICES: readonly (readonly [string, RegExp])[] = [
  ['gopro', /gopro/i],
  ['drone', /\bdji\b|parrot|autel/i],
  ['tablet', /ipad|galaxy tab|mediapad/i],
  [
    'phone',
    /iphone|apple|samsung|pixel|google|xiaomi|redmi|huawei|honor|oneplus|oppo|vivo|realme|xperia|motorola|nokia|fairphone/i,
  ],
  ['scanner', /scan|epson|brother|fujitsu/i],
  ['camera', /canon|nikon|sony|fuji|olympus|panasonic|leica|pentax|ricoh|hasselblad|sigma|kodak|casio/i],
];

/** Of a JPEG file; other pictures say nothing here. */
export function pictureFacts(bytes: Uint8Array): PictureFacts {
  try {
    const exif = exifOf(bytes);
    return exif ? factsOf(exif) : {};
  } catch {
    // Cut short or damaged.
    return {};
  }
}

/** The device that a maker's and a model's name stand for. */
export function deviceOf(made: string): string | undefined {
  return DEVICES.find(([, names]) => names.test(made))?.[0];
}

/** The segment begins with its name, "Exif" and two zeros; what follows is laid out like a TIFF file. */
function exifOf(bytes: Uint8Array): DataView | null {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (view.getUint16(0) !== 0xffd8) return null;
  for (let at = 2; view.getUint8(at) === 0xff && view.getUint8(at + 1) !== 0xda; ) {
    const length = view.getUint16(at + 2);
    if (view.getUint8(at + 1) === 0xe1 && view.getUint32(at + 4) === 0x45786966) {
      return new DataView(bytes.buffer, bytes.byteOffset + at + 10, length - 8);
    }
    at += 2 + length;
  }
  return null;
}

function factsOf(exif: DataView): PictureFacts {
  const isLittle = exif.getUint16(0) === 0x4949;
  const short = (at: number) => exif.getUint16(at, isLittle);
  const long = (at: number) => exif.getUint32(at, isLittle);
  const textAt = (entry: number): string => {
    const length = long(entry + 4);
    const from = length > 4 ? long(entry + 8) : entry + 8;
    const codes = Array.from({ length: Math.min(length, 100) }, (_, at) => exif.getUint8(from + at));
    return String.fromCharCode(...codes)
      .replace(/\0.*$/s, '')
      .trim();
  };
  const entriesAt = (start: number): Map<number, number> =>
    new Map(
      Array.from({ length: Math.min(short(start), MOST_TAGS) }, (_, at) => start + 2 + at * 12).map((entry) => [
        short(entry),
        entry,
      ]),
    );
  const main = entriesAt(long(4));
  const inner = main.has(MORE) ? entriesAt(long(main.get(MORE)! + 8)) : new Map<number, number>();
  const said = (entry: number | undefined): string => (entry === undefined ? '' : textAt(entry));
  const device = deviceOf(`${said(main.get(MAKE))} ${said(main.get(MODEL))}`);
  const takenMs = timeOf(said(inner.get(TAKEN) ?? main.get(CHANGED)));
  return { ...(takenMs !== undefined && { takenMs }), ...(device && { device }) };
}

/** "2024:07:15 18:02:11" */
function timeOf(written: string): number | undefined {
  const [, year, month, day, time] = /^(\d{4}):(\d\d):(\d\d) (\d\d:\d\d:\d\d)/.exec(written) ?? [];
  const ms = Date.parse(`${year}-${month}-${day}T${time}Z`);
  return Number.isFinite(ms) ? ms : undefined;
}
