// Reads the events that the engine streams.
import { deviceAiLog } from '#shared/device-ai/device-log.ts';

/**
 * Limits both the text waiting to be split and the data of one event, in characters of the string
 * and not in bytes.
 */
const MOST_CHARACTERS = 8 * 1024 * 1024;

/** Gives the JSON value of each event. */
export async function* readSse(source: AsyncIterable<Uint8Array | string>): AsyncGenerator<unknown, void> {
  // Keeps the bytes of a character that is split between two pieces until the rest arrives.
  const decoder = new TextDecoder();
  let pending = '';
  let data: string[] = [];
  let length = 0;

  const take = (line: string) => {
    // Lines with other fields and comment lines are skipped.
    if (!line.startsWith('data:')) return;
    const rest = line.slice(line[5] === ' ' ? 6 : 5);
    length += rest.length;
    if (length > MOST_CHARACTERS) throw new Error('Engine SSE frame too large');
    data.push(rest);
  };
  // The value is wrapped so that an event whose JSON is `null`, `0` or `false` is still yielded.
  const event = (): { value: unknown } | undefined => {
    const text = data.join('\n');
    data = [];
    length = 0;
    if (text === '' || text === '[DONE]') return undefined;
    try {
      return { value: JSON.parse(text) };
    } catch {
      deviceAiLog.warn('invalid_sse_json');
      throw new Error('Invalid engine SSE JSON');
    }
  };

  for await (const piece of source) {
    pending += typeof piece === 'string' ? piece : decoder.decode(piece, { stream: true });
    if (pending.length > MOST_CHARACTERS) throw new Error('Engine SSE frame too large');
    let from = 0;
    for (let end = pending.indexOf('\n'); end >= 0; end = pending.indexOf('\n', from)) {
      const line = pending.slice(from, pending[end - 1] === '\r' && end > from ? end - 1 : end);
      from = end + 1;
      if (line !== '') take(line);
      else {
        const ended = event();
        if (ended) yield ended.value;
      }
    }
    // What follows the last line break waits for the next piece.
    pending = pending.slice(from);
  }
  // A last event counts even if the stream ends without a line break or blank line.
  take((pending + decoder.decode()).replace(/\r$/, ''));
  const last = event();
  if (last) yield last.value;
}
