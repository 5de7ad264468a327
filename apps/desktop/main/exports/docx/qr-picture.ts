// A QR code as a PNG picture, for files that can't hold drawings.
import { crc32, deflateSync } from 'node:zlib';
import { qrDrawing } from '#shared/exports/qr-svg.ts';

const PIXELS_PER_SQUARE = 8;

export function qrPicture(text: string): Uint8Array {
  const { side, path } = qrDrawing(text);
  const size = side * PIXELS_PER_SQUARE;
  // Each line begins with the number of its filter, which is none.
  const lines = Buffer.alloc(size * (size + 1), 255);
  for (let y = 0; y < size; y++) lines[y * (size + 1)] = 0;
  for (const [, x, y] of path.matchAll(/M(\d+) (\d+)/g)) {
    for (let row = 0; row < PIXELS_PER_SQUARE; row++) {
      const at = (Number(y) * PIXELS_PER_SQUARE + row) * (size + 1) + 1 + Number(x) * PIXELS_PER_SQUARE;
      lines.fill(0, at, at + PIXELS_PER_SQUARE);
    }
  }
  const head = Buffer.alloc(13);
  head.writeUInt32BE(size, 0);
  head.writeUInt32BE(size, 4);
  // Eight bits of grey.
  head[8] = 8;
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    ...[chunk('IHDR', head), chunk('IDAT', deflateSync(lines)), chunk('IEND', Buffer.alloc(0))],
  ]);
}

function chunk(name: string, content: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(name, 'latin1'), content]);
  const around = Buffer.alloc(8);
  around.writeUInt32BE(content.length, 0);
  around.writeUInt32BE(crc32(named), 4);
  return Buffer.concat([around.subarray(0, 4), named, around.subarray(4)]);
}
