// The smallest files that say when and with what a photo was taken, and how long a recording is.

/** A JPEG with what a camera writes into it. */
export function photo(make: string, model: string, taken: string): Uint8Array {
  // Each text ends in a zero byte and fills at least five bytes, because an Exif value of four or
  // fewer sits in its entry itself, while the entries here hold places. "LG" takes three and is
  // padded to five.
  const texts = [make, model, taken].map((text) => Buffer.from(`${text}\0`.padEnd(5, '\0'), 'latin1'));
  const entry = (tag: number, type: number, count: number, value: number) => {
    const bytes = Buffer.alloc(12);
    bytes.writeUInt16LE(tag, 0);
    bytes.writeUInt16LE(type, 2);
    bytes.writeUInt32LE(count, 4);
    bytes.writeUInt32LE(value, 8);
    return bytes;
  };
  // Places count from the "II" of the TIFF header. The first list starts at 8 and takes 2 + 36 + 4
  // bytes, so the second starts at 50 and the texts at 68. With "Canon" as make, six bytes, the
  // model lies at 74.
  const inner = 8 + 2 + 3 * 12 + 4;
  const from = inner + 2 + 12 + 4;
  const places = texts.map((_, at) => from + texts.slice(0, at).reduce((sum, text) => sum + text.length, 0));
  const list = (...entries: Buffer[]) =>
    Buffer.concat([Buffer.from([entries.length, 0]), ...entries, Buffer.alloc(4)]);
  const tiff = Buffer.concat([
    Buffer.from('II*\0\x08\0\0\0', 'latin1'),
    list(
      entry(0x010f, 2, texts[0]!.length, places[0]!),
      entry(0x0110, 2, texts[1]!.length, places[1]!),
      entry(0x8769, 4, 1, inner),
    ),
    list(entry(0x9003, 2, texts[2]!.length, places[2]!)),
    ...texts,
  ]);
  const exif = Buffer.concat([Buffer.from('Exif\0\0', 'latin1'), tiff]);
  const size = Buffer.from([0xff, 0xc0, 0, 17, 8, 0, 50, 0, 70, 3, 1, 17, 0, 2, 17, 1, 3, 17, 1]);
  const length = Buffer.alloc(2);
  // The length of a JPEG segment is big-endian, unlike the TIFF in it, and counts its own two
  // bytes but not the marker.
  length.writeUInt16BE(exif.length + 2);
  return Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe1]), length, exif, size, Buffer.from([0xff, 0xd9])]);
}

/** A silent recording of so many seconds. */
export function clip(seconds: number): Uint8Array {
  const RATE = 1000;
  const head = Buffer.alloc(44);
  head.write('RIFF', 0);
  // A sample is one byte, so clip(3) has 3000 bytes of sound, 3036 here and 3044 in all: this
  // field leaves out the first eight.
  head.writeUInt32LE(36 + seconds * RATE, 4);
  head.write('WAVEfmt ', 8);
  head.writeUInt32LE(16, 16);
  head.writeUInt16LE(1, 20);
  head.writeUInt16LE(1, 22);
  head.writeUInt32LE(RATE, 24);
  head.writeUInt32LE(RATE, 28);
  head.writeUInt16LE(1, 32);
  head.writeUInt16LE(8, 34);
  head.write('data', 36);
  head.writeUInt32LE(seconds * RATE, 40);
  return Buffer.concat([head, Buffer.alloc(seconds * RATE, 128)]);
}
