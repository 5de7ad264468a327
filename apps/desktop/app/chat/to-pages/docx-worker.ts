// The thread in which one Word file is read.
import { convertDocxToDoc } from '#shared/documents/docx/docx-to-page.ts';
import { answerWith } from './in-worker.ts';
import type { DocxJob } from './read-docx.ts';

const TYPES: Record<string, string> = { jpg: 'jpeg', svg: 'svg+xml' };

answerWith(
  ({ bytes, title }: DocxJob) =>
    convertDocxToDoc(bytes, {
      title,
      keepPicture(name, picture) {
        const ending = name.split('.').at(-1)!.toLowerCase();
        // The picture goes into the page itself. The type comes from the name's ending: "a.JPG"
        // gives image/jpeg, and "b.png", which has no entry in TYPES, gives image/png.
        return `data:image/${TYPES[ending] ?? ending};base64,${picture.toBase64()}`;
      },
    }).html,
);
