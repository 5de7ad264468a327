// The thread in which one Word file is read, so that the window stays usable whatever the file holds.
import { convertDocxToDoc } from '#shared/documents/docx/docx-to-page.ts';
import type { DocxJob } from './read-docx.ts';

const TYPES: Record<string, string> = { jpg: 'jpeg', svg: 'svg+xml' };

self.onmessage = ({ data: { bytes, title } }: MessageEvent<DocxJob>) => {
  try {
    const { html } = convertDocxToDoc(bytes, {
      title,
      keepPicture(name, picture) {
        const ending = name.split('.').at(-1)!.toLowerCase();
        return `data:image/${TYPES[ending] ?? ending};base64,${picture.toBase64()}`;
      },
    });
    self.postMessage({ html });
  } catch (error) {
    self.postMessage({ error: String((error as Error).message) });
  }
};
