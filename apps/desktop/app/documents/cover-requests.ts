// The cover's tool in the open document hands over the pictures that people choose, and asks for drawn ones; they are stored
// beside the page. What does so comes with the first of them.
import { base64Of } from '../core/host/file-text.ts';
import { ask } from '../core/service/ask.ts';
import { editorFrame, sendToFrame } from '../editor/frame/frame-target.ts';
import { hasPressed } from '../editor/frame/pressed-in-page.ts';
import { onFrameReport } from '../editor/reports/frame-reports.ts';
import type { CoverResult, UploadCover } from '../generation/pictures/doc-cover.ts';

type Covers = typeof import('../generation/pictures/doc-cover.ts');

const FAILED: CoverResult = { ok: false, reason: 'failed' };

/** Works until the function that it answers is called. */
export function installCoverRequests(filePath: () => string | null): () => void {
  const answer = async (make: (covers: Covers, page: string) => Promise<CoverResult>) => {
    // Another page may be open by the time that the picture is stored.
    const frame = editorFrame();
    const page = filePath();
    const covers = page && (await import('../generation/pictures/doc-cover.ts').catch(() => null));
    sendToFrame(frame, 'doc-cover:result', covers ? await make(covers, page) : FAILED);
  };
  const ends = [
    onFrameReport('doc-cover:upload', (picture) =>
      answer(({ uploadDocCover }, page) => uploadDocCover(page, picture, upload)),
    ),
    onFrameReport('doc-cover:draw', ({ brief, lang }) => {
      // A page's own scripts could have pictures drawn as soon as it is opened.
      const isWanted = hasPressed();
      return answer(async ({ generateDocCover }, page) =>
        (await isWanted) ? generateDocCover(page, brief, lang) : FAILED,
      );
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}

const upload: UploadCover = async (file, key, contentType, page) => {
  const body = { key, content: await base64Of(file), contentType, page };
  await ask('POST /media/upload', {}, { body, credentials: 'include' });
};
