// Sends a file that the person has picked, and keeps it at hand to be shown before anything is saved.
import type { StoredFile, UploadKind } from '#shared/service/partners/stored-files.ts';
import { base64Of } from '../../core/host/file-text.ts';
import { ask } from '../../core/service/ask.ts';
import { partnerRequest } from './requests.ts';

export interface SentFile extends StoredFile {
  /** The file as a data address. */
  preview: string;
}

/** Ten megabytes take their time on a slow line, and are sent once. */
const PATIENT = { ...partnerRequest, timeoutMs: 5 * 60_000, noRetry: true };

export function sendLicense(file: File): Promise<SentFile> {
  return send(file, (body) => ask('POST /affiliate/upload-license', {}, { ...PATIENT, body }));
}

/** `unnamed` is the type of a file for which the system has no name. */
export function sendFile(file: File, kind: UploadKind, unnamed?: string): Promise<SentFile> {
  return send(
    file,
    (body) => ask('POST /contractor/upload', {}, { ...PATIENT, body: { ...body, kind } }),
    unnamed,
  );
}

async function send(
  file: File,
  upload: (body: { fileName: string; contentType: string; dataBase64: string }) => Promise<StoredFile>,
  unnamed = 'application/octet-stream',
): Promise<SentFile> {
  const [contentType, dataBase64] = [file.type || unnamed, await base64Of(file)];
  const { key, name } = await upload({ fileName: file.name, contentType, dataBase64 });
  return { key, name, preview: `data:${contentType};base64,${dataBase64}` };
}
