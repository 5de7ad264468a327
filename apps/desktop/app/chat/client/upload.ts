// Brings one file to the chat: a small one in one request, a large one in pieces.
import { CHAT_ATTACH_INLINE_MAX_BYTES } from '#shared/chat/attachment-rules.ts';
import type { ChatAttachment } from '#shared/chat/chat-thread.ts';
import { sessionHeaders } from '../../core/analytics/visit.ts';
import { dataAddressOf } from '../../core/host/data-address.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { ApiError, credentialHeaders } from '../../core/service/api-client.ts';
import { uploadChunked } from './chunked-upload.ts';
import { aborted, type HearWaiting, resilient, UPLOAD_PATIENCE_MS } from './resilient.ts';

export interface UploadOptions {
  /** Hears which part has arrived, from 0 to 1. */
  onProgress?(part: number): void;
  signal?: AbortSignal;
  onWait?: HearWaiting;
  /** What this window has read of a document, for a service that can't. */
  extractedText?: string;
}

const PATIENCE_MS = 120_000;

/** On this computer, the window reads what Word and PDF files say. */
export async function upload(
  workspaceId: string,
  file: File,
  fileName: string,
  options: Omit<UploadOptions, 'extractedText'> = {},
): Promise<ChatAttachment> {
  const isRead = isLocalContext() && /\.(?:docx|pdf)$/i.test(fileName);
  const extractedText = isRead ? await localText(file, fileName) : undefined;
  return uploadOne(workspaceId, file, fileName, { ...options, extractedText });
}

export async function uploadOne(
  workspaceId: string,
  file: File,
  fileName: string,
  options: UploadOptions = {},
): Promise<ChatAttachment> {
  if (file.size > CHAT_ATTACH_INLINE_MAX_BYTES) return uploadChunked(workspaceId, file, fileName, options);
  const { onProgress, signal, onWait, extractedText } = options;
  const body = JSON.stringify({
    workspaceId,
    fileName,
    contentType: file.type || 'application/octet-stream',
    dataBase64: await readBase64(file),
    ...(extractedText && { extractedText }),
  });
  const answer = await resilient(
    () => xhrPostOnce('/chat/attachments', body, onProgress, signal),
    ...([signal, Date.now() + UPLOAD_PATIENCE_MS, onWait] as const),
  );
  const { attachment } = (answer ?? {}) as { attachment?: ChatAttachment };
  if (!attachment) throw new ApiError(500, 'upload failed', answer);
  return attachment;
}

/** One request that tells how much of it has left. */
export function xhrPostOnce(
  path: string,
  body: string,
  onProgress?: (part: number) => void,
  signal?: AbortSignal,
): Promise<unknown> {
  return new Promise((resolve, reject) => {
    if (signal?.aborted) return reject(aborted());
    const request = new XMLHttpRequest();
    const cancel = () => request.abort();
    const end = (settle: () => void) => {
      signal?.removeEventListener('abort', cancel);
      settle();
    };
    const fail = (error: Error) => end(() => reject(error));
    request.open('POST', apiBase() + path);
    request.withCredentials = true;
    request.timeout = PATIENCE_MS;
    const headers = { 'Content-Type': 'application/json', ...credentialHeaders(), ...sessionHeaders() };
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, String(value));
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable) onProgress?.(loaded / total);
    };
    request.onload = () => {
      const { status } = request;
      const data = jsonIn(request.responseText);
      if (status >= 200 && status < 300) return end(() => resolve(data));
      const { message } = (data ?? {}) as { message?: unknown };
      fail(new ApiError(status, typeof message === 'string' ? message : `upload failed (${status})`, data));
    };
    request.onerror = () => fail(new ApiError(0, 'network'));
    request.ontimeout = () => fail(new ApiError(408, 'timeout'));
    request.onabort = () => fail(aborted());
    signal?.addEventListener('abort', cancel);
    request.send(body);
  });
}

/** The file goes without its text when that can't be read. */
async function localText(file: File, fileName: string): Promise<string | undefined> {
  try {
    const { extractLocalText } = await import('../to-pages/local-text.ts');
    return (await extractLocalText(file, fileName)) ?? undefined;
  } catch {
    return undefined;
  }
}

async function readBase64(file: File): Promise<string> {
  const address = await dataAddressOf(file);
  return address.slice(address.indexOf(',') + 1);
}

function jsonIn(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
