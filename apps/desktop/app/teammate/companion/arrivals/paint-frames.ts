// Makes something to look at of a file's bytes while they come: a picture's upper part, a text's first lines. The bytes aren't
// proven yet, so only what no stranger can make run is shown.
import type { ArrivalHeader, ArrivalPaint } from '../../hosts/teammate-host.ts';
import { baseType, isShownPicture } from '../../transfer/blob-types.ts';
import { textHead } from '../../transfer/previews/text-head.ts';

export interface FramePainter {
  onHeader(header: ArrivalHeader): void;
  onFrame(frame: { entry: number; data: Uint8Array }): void;
  /** Nothing more comes. */
  end(): void;
}

export interface PaintOptions {
  /** In bytes; 0 when nobody knows. */
  total: number;
  onPaint(paint: ArrivalPaint): void;
}

const EVERY_MS = 200;
const TEXT_BYTES = 2048;
/** So long after the end, pictures of it may still be on the screen. */
const SHOWN_MS = 5000;

export function paintFrames({ total, onPaint }: PaintOptions): FramePainter {
  /** By the file's place in a set. */
  const files: { blob: Blob; coming: BlobPart[] }[] = [];
  const addresses: string[] = [];
  let types: string[] = [];
  let bytes = 0;
  let paintedAt = Number.NEGATIVE_INFINITY;

  function picture(entry: number, type: string): string {
    const file = files[entry]!;
    // What has come before isn't copied again.
    file.blob = new Blob([file.blob, ...file.coming], { type });
    file.coming = [];
    const address = URL.createObjectURL(file.blob);
    addresses.push(address);
    // The last two may still be looked at.
    if (addresses.length > 2) URL.revokeObjectURL(addresses.shift()!);
    return address;
  }

  return {
    onHeader({ entries }) {
      types = entries.map((entry) => baseType(entry.type));
    },
    onFrame({ entry, data }) {
      bytes += data.length;
      const type = types[entry] ?? '';
      const isPicture = isShownPicture(type);
      const isFirst = !files[entry];
      const file = (files[entry] ??= { blob: new Blob(), coming: [] });
      if (isPicture) file.coming.push(data as Uint8Array<ArrayBuffer>);
      const now = performance.now();
      if (!isFirst && now - paintedAt < EVERY_MS) return;
      paintedAt = now;
      const paint = { entry, bytes, total, type };
      if (isPicture) return onPaint({ ...paint, kind: 'image', dataUrl: picture(entry, type) });
      // The first lines say it all; after them only the progress counts.
      const isText = isFirst && (type.startsWith('text/') || type === 'application/json');
      const text = isText ? textHead(data.subarray(0, TEXT_BYTES))?.lines.join('\n') : '';
      onPaint({ ...paint, kind: 'text', ...(text && { text }) });
    },
    end() {
      setTimeout(() => {
        for (const address of addresses) URL.revokeObjectURL(address);
      }, SHOWN_MS);
    },
  };
}
