// Files that come inside a request, as data addresses. What one is, its own first bytes say, not its sender.
import { randomUUID } from 'node:crypto';
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { typeByFirstBytes } from '#shared/files/first-bytes.ts';
import { TICKET_FILES, type TicketFileKind, ticketFileKind } from '#shared/service/support.ts';
import { atomicWrite } from '../../desktop/main/files/atomic-write.ts';
import { refusal } from '../serving/refusal.ts';

export interface SentFile {
  type: string;
  kind: TicketFileKind;
  bytes: Buffer;
}

export interface KeptFile extends Omit<SentFile, 'bytes'> {
  /** Under which it lies in the folder. */
  name: string;
}

/** The file, or why it isn't taken. */
export function readSentFile(
  given: unknown,
  kinds: readonly TicketFileKind[],
  mostBytes?: number,
): SentFile | Response {
  const [head, base64] = typeof given === 'string' ? given.split(';base64,', 2) : [];
  const bytes = head?.startsWith('data:') && base64 ? Buffer.from(base64, 'base64') : null;
  const type = bytes && typeByFirstBytes(bytes);
  const kind = type && ticketFileKind(type);
  if (!bytes || !type || !kind || !kinds.includes(kind)) return refusal(400, 'Such files aren’t taken here');
  if (bytes.length > (mostBytes ?? TICKET_FILES[kind].mostBytes)) return refusal(413, 'This file is too large');
  return { type, kind, bytes };
}

/** All of them, or why one isn't taken. */
export function readSentFiles(
  given: unknown,
  kinds: readonly TicketFileKind[],
  most: number,
): SentFile[] | Response {
  if (!Array.isArray(given)) return [];
  if (given.length > most) return refusal(400, `At most ${most} files at once`);
  const files: SentFile[] = [];
  for (const one of given) {
    const file = readSentFile(one, kinds);
    if (file instanceof Response) return file;
    files.push(file);
  }
  return files;
}

export async function keepFile(folder: string, { type, kind, bytes }: SentFile): Promise<KeptFile> {
  const name = `${randomUUID()}.${type.split('/')[1]}`;
  await mkdir(folder, { recursive: true });
  await atomicWrite(join(folder, name), bytes);
  return { name, type, kind };
}

/** No browser takes it for anything else, and nobody else's cache keeps it. */
export async function answerWithFile(folder: string, file: Pick<KeptFile, 'name' | 'type'>): Promise<Response> {
  return new Response(await readFile(join(folder, file.name)), {
    headers: {
      'Content-Type': file.type,
      'X-Content-Type-Options': 'nosniff',
      'Content-Disposition': 'inline',
      'Cache-Control': 'private, max-age=3600',
    },
  });
}
