// The contents of sample files that nobody has written: made of their names.
import { extensionOf } from '#shared/files/file-kind.ts';
import { mockThumbnail } from '../pictures/thumbnail.ts';
import { mockDocx } from './docx.ts';
import { mockMime } from './mock-mime.ts';
import { tinyPdf } from './pdf-pages.ts';

const NOTE = 'From this browser - shown on this device only.';
const [WIDTH, HEIGHT] = [480, 360];

/** Null for what can't be made, or not here. */
export async function mockCandidateBlob(file: { name: string; kind: string }): Promise<Blob | null> {
  // Only the last ending goes: "Lease 2.PDF" becomes "Lease 2", and a name without a dot stays
  // whole.
  const stem = file.name.replace(/\.[^.]*$/, '');
  const type = mockMime(file.name);
  switch (extensionOf(file.name)) {
    case 'pdf':
      return new Blob([tinyPdf(stem, NOTE)], { type });
    case 'docx':
      return new Blob([mockDocx(contract(stem))], { type });
    default:
      // Drawing needs a page; where there is no `document`, even a picture gives null.
      return file.kind === 'image' && 'document' in globalThis ? drawn(file) : null;
  }
}

/**
 * The first entry becomes the title in `mockDocx`. The curly apostrophe can stay, because that
 * file is UTF-8, while `tinyPdf` would turn it into "?".
 */
function contract(title: string): string[] {
  return [
    title,
    NOTE,
    'The parties agree to what is written here, and to nothing that was only said.',
    'It begins when both have signed, and ends with three months’ notice.',
  ];
}

async function drawn(file: { name: string; kind: string }): Promise<Blob | null> {
  const address = mockThumbnail(file);
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d');
  if (!address || !context) return null;
  // Setting the size clears a canvas, so it comes before the drawing.
  canvas.width = WIDTH;
  canvas.height = HEIGHT;
  const picture = new Image();
  picture.src = address;
  // What was decoded of it is drawn.
  await picture.decode().catch(() => {});
  context.drawImage(picture, 0, 0, WIDTH, HEIGHT);
  // The result is a PNG whatever the name ends in, and null if the canvas can't be encoded.
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/png'));
}
