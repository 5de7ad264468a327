// Stores one picture, film or sound under a key of the drive. Small files go whole, large ones in pieces.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { landedPath, uploadFile } from './upload-file.ts';
import { CHUNK_SIZE, type UploadJob } from './upload-jobs.ts';

/** In bytes. */
export const MEDIA_CHUNK_THRESHOLD = 8 * 1_048_576;
export const UPLOAD_MAX_RETRIES = 4;

/** Answers the key that it got, which is another one when the service had reason to change it. */
export async function uploadMediaAuto(file: File, key: string, contentType: string): Promise<{ key: string }> {
  if (file.size > MEDIA_CHUNK_THRESHOLD) return uploadInPieces(file, key, contentType);
  const response = await fetchRetry(apiUrl('/api/v1/media/upload'), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body: JSON.stringify({
      key,
      content: new Uint8Array(await file.arrayBuffer()).toBase64(),
      contentType: contentType || 'application/octet-stream',
    }),
  });
  const answer = (await response.json().catch(() => null)) as Partial<
    Record<'key' | 'message' | 'error', string>
  > | null;
  if (!response.ok) throw new Error(answer?.message || answer?.error || `HTTP ${response.status}`);
  return { key: answer?.key || key };
}

/** Tries again while the service is busy or can't be reached, each time after a longer wait. */
export async function fetchRetry(
  address: string,
  options: RequestInit,
  attempts = UPLOAD_MAX_RETRIES,
): Promise<Response> {
  for (let attempt = 0; ; attempt++) {
    const isLast = attempt >= attempts - 1;
    try {
      const response = await fetch(address, { credentials: 'include', ...options });
      if (response.status < 500 && response.status !== 429) return response;
      if (isLast) throw new Error(`HTTP ${response.status}`);
    } catch (error) {
      if (isLast) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, 300 * 2 ** attempt));
  }
}

/** Under a free name. */
export async function uploadInPieces(file: File, key: string, type: string): Promise<{ key: string }> {
  const job: UploadJob = {
    id: `media_${Date.now()}`,
    file: new File([file], leafOf(key), { type }),
    destPath: parentOf(key),
    status: 'uploading',
    progress: 0,
    totalChunks: Math.ceil(file.size / CHUNK_SIZE),
    uploadedChunks: 0,
  };
  await uploadFile(job);
  return { key: landedPath(job) };
}
