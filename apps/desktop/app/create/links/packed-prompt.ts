// Reads a request that a link carries in packed form. A small link can't unfold into a large text.
import { cutWhole } from '#shared/text/cut-whole.ts';
import { createLogger } from '../../core/log/logger.ts';
import { MAX_PROMPT_CHARS } from './prompt-limits.ts';

export interface PromptPayload {
  prompt: string;
  /** Where the link came from. */
  src?: string;
  attempt?: string;
}

export const MAX_ENCODED_CHARS = 12_000;
/**
 * Counts bytes after unpacking, 65,536 of them, while the limit above counts characters before it.
 */
export const MAX_DECODED_BYTES = 64 * 1024;
const MOST_SRC = 120;
const MOST_ATTEMPT = 200;

const log = createLogger('prompt-pack');

/**
 * Null comes only from a blank or overlong value, or a blank prompt inside it. A value that can't
 * be unpacked is taken as the request in plain words.
 */
export async function decodePromptPayload(raw: string | null | undefined): Promise<PromptPayload | null> {
  const value = raw?.trim();
  if (!value) return null;
  if (value.length > MAX_ENCODED_CHARS) {
    log.warn('[prompt-pack] p_enc over the length ceiling; discarding', value.length);
    return null;
  }
  const text = (await unpacked(value)) || value;
  const payload = payloadIn(text) ?? { prompt: text };
  const prompt = cutWhole(payload.prompt.trim(), MAX_PROMPT_CHARS);
  return prompt ? { ...payload, prompt } : null;
}

export function fromBase64Url(text: string): Uint8Array<ArrayBuffer> | null {
  // A space is a plus that query parsing changed, and the URL alphabet writes it as a minus.
  // Padding is taken off and counted anew, so 6 characters are filled up to 8 whether or not the
  // link kept its equals signs.
  const standard = text.replace(/[ -]/g, '+').replace(/_/g, '/').replace(/=+$/, '');
  try {
    return Uint8Array.from(atob(standard.padEnd(Math.ceil(standard.length / 4) * 4, '=')), (byte) =>
      byte.charCodeAt(0),
    );
  } catch {
    return null;
  }
}

/** Null for bytes of another format, and for a text that grows too long. */
export async function inflate(
  bytes: Uint8Array<ArrayBuffer>,
  format: CompressionFormat,
): Promise<string | null> {
  try {
    const reader = new Blob([bytes]).stream().pipeThrough(new DecompressionStream(format)).getReader();
    const decoder = new TextDecoder();
    let text = '';
    let read = 0;
    for (;;) {
      const { done, value } = await reader.read();
      if (done) break;
      read += value.length;
      // Checked for each chunk before it is decoded, so unpacking stops at the first one past the
      // limit instead of after the whole text.
      if (read > MAX_DECODED_BYTES) {
        await reader.cancel().catch(() => {});
        log.warn('[prompt-pack] payload expanded past the ceiling; discarding', read);
        return null;
      }
      // With stream set, a letter whose bytes are split between two chunks waits for the rest; the
      // last decode call flushes what remains.
      text += decoder.decode(value, { stream: true });
    }
    text += decoder.decode();
    return text.trim() ? text : null;
  } catch {
    return null;
  }
}

async function unpacked(value: string): Promise<string> {
  // Plain words can pass this test as well. "make a menu" does, but its first byte becomes 0x99,
  // which can't begin UTF-8 text, so it ends as an empty string and the caller keeps the words.
  const bytes = /^[\w+/ =-]+$/.test(value) ? fromBase64Url(value) : null;
  if (!bytes?.length) return '';
  for (const format of ['deflate-raw', 'deflate', 'gzip'] as const) {
    const text = await inflate(bytes, format);
    if (text) return text.trim();
  }
  try {
    // Without fatal, stray bytes would turn into replacement signs and pass for a request.
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes).trim();
  } catch {
    return '';
  }
}

function payloadIn(text: string): PromptPayload | null {
  if (!text.startsWith('{')) return null;
  try {
    const { prompt, src, attempt } = JSON.parse(text) as Record<string, unknown>;
    if (typeof prompt !== 'string' || !prompt) return null;
    return {
      prompt,
      ...(typeof src === 'string' && { src: src.slice(0, MOST_SRC) }),
      ...(typeof attempt === 'string' && { attempt: attempt.slice(0, MOST_ATTEMPT) }),
    };
  } catch {
    return null;
  }
}
