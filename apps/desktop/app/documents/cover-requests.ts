// The cover's tool in the open document hands over the pictures that people choose; they are stored beside the page.
import { base64Of } from '../core/host/file-text.ts';
import { apiFetch } from '../core/service/api-client.ts';
import { editorFrame, sendToFrame } from '../editor/frame/frame-target.ts';
import { onFrameReport } from '../editor/reports/frame-reports.ts';
import { type UploadCover, uploadDocCover } from '../generation/pictures/doc-cover.ts';

/** Works until the function that it answers is called. */
export function installCoverRequests(filePath: () => string | null): () => void {
  return onFrameReport('doc-cover:upload', async (picture) => {
    // Another page may be open by the time that the picture is stored.
    const frame = editorFrame();
    const page = filePath();
    const result = page
      ? await uploadDocCover(page, picture, upload)
      : { ok: false as const, reason: 'upload' };
    sendToFrame(frame, 'doc-cover:result', result);
  });
}

const upload: UploadCover = async (file, key, contentType) => {
  const body = { key, content: await base64Of(file), contentType };
  await apiFetch('POST', '/media/upload', body, { credentials: 'include' });
};
