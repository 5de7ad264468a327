// Uploads a large file piece by piece. After an interruption it asks which pieces have arrived, and sends only the others.
import type { ChatAttachment } from '#shared/chat/chat-thread.ts';
import { base64Of } from '../../core/host/file-text.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError, type ApiOptions, apiFetch } from '../../core/service/api-client.ts';
import { type AnswerOf, ask } from '../../core/service/ask.ts';
import { isAbort, resilient, UPLOAD_PATIENCE_MS } from './resilient.ts';
import type { UploadOptions } from './upload.ts';

/** The rest is for putting the pieces together. */
const PART_OF_PIECES = 0.97;
const PATIENCE_MS = 120_000;

const log = createLogger('chat');

export async function uploadChunked(
  workspaceId: string,
  file: File,
  fileName: string,
  { onProgress, signal, onWait, extractedText }: UploadOptions = {},
): Promise<ChatAttachment> {
  const deadline = Date.now() + UPLOAD_PATIENCE_MS;
  const about = { workspaceId, fileName, contentType: file.type || 'application/octet-stream' };
  const { uploadId, chunkSize, totalChunks } = await resilient(
    () =>
      postOnce<AnswerOf<'POST /chat/attachments/upload-init'>>(
        '/chat/attachments/upload-init',
        { ...about, totalSize: file.size },
        signal,
      ),
    ...([signal, deadline, onWait] as const),
  );
  const own = `/uploads/${encodeURIComponent(uploadId)}`;
  const landed = new Set<number>();
  let isInterrupted = false;
  const step = <T>(run: () => Promise<T>) =>
    resilient(run, signal, deadline, (isWaiting) => {
      if (isWaiting) isInterrupted = true;
      onWait?.(isWaiting);
    });

  const seeWhatLanded = async () => {
    const options = { ...ONCE, signal };
    const { uploadedIndices = [] } = await ask('GET /uploads/:upload/status', { upload: uploadId }, options);
    for (const index of uploadedIndices) landed.add(index);
    isInterrupted = false;
    log.debug('[chat-attach] resumed', landed.size, totalChunks);
  };

  try {
    for (let chunkIndex = 0; chunkIndex < totalChunks; chunkIndex++) {
      let data: string | undefined;
      await step(async () => {
        if (isInterrupted) await seeWhatLanded();
        if (landed.has(chunkIndex)) return;
        data ??= await sliceBase64(file.slice(chunkIndex * chunkSize, (chunkIndex + 1) * chunkSize));
        await postOnce(`${own}/chunk`, { chunkIndex, data }, signal);
        landed.add(chunkIndex);
      });
      onProgress?.(((chunkIndex + 1) / totalChunks) * PART_OF_PIECES);
    }
    const whole = { workspaceId, uploadId, ...(extractedText && { extractedText }) };
    const { attachment } = await step(() =>
      postOnce<AnswerOf<'POST /chat/attachments/upload-complete'>>(
        '/chat/attachments/upload-complete',
        whole,
        signal,
      ),
    );
    return attachment;
  } catch (error) {
    if (!isAbort(error))
      log.warn('[chat-attach] chunked upload failed', {
        status: error instanceof ApiError ? error.status : 0,
        bytes: file.size,
        landed: landed.size,
        totalChunks,
      });
    void ask('DELETE /uploads/:upload', { upload: uploadId }, ONCE).catch(() => {});
    throw error;
  }
}

/** Whoever calls it tries again. */
export function postOnce<Answer>(path: string, body: object, signal?: AbortSignal): Promise<Answer> {
  return apiFetch<Answer>('POST', path, body, { ...ONCE, signal });
}

export function sliceBase64(slice: Blob): Promise<string> {
  return base64Of(slice);
}

const ONCE: ApiOptions = { credentials: 'include', noRetry: true, silent: true, timeoutMs: PATIENCE_MS };
