// Reads what the engines of this computer say while they draw, speak or listen: one event after the other, and the result
// last.
import { createLogger } from '../../core/log/logger.ts';

/**
 * Answers the last record that has a `done` field; null when the answer ended without one. Every other record goes to
 * `onEvent`. A line that can't be read is left out, and said in the log under `tag`.
 */
export async function readEventFrames<Result extends object>(
  body: ReadableStream<Uint8Array>,
  onEvent: (event: Record<string, unknown>) => void,
  tag: string,
): Promise<Result | null> {
  let result: Result | null = null;
  let buffer = '';
  const take = (frame: string) => {
    for (const line of frame.split('\n')) {
      if (!line.startsWith('data: ')) continue;
      try {
        const record = JSON.parse(line.slice('data: '.length)) as Record<string, unknown> | null;
        if (!record || typeof record !== 'object') continue;
        if ('done' in record) result = record as Result;
        else onEvent(record);
      } catch {
        log.warn(`${tag} bad frame`);
      }
    }
  };
  const reader = body.pipeThrough(new TextDecoderStream() as TransformStream<Uint8Array, string>).getReader();
  for (;;) {
    const { done, value } = await reader.read();
    buffer += value ?? '';
    const frames = buffer.split('\n\n');
    buffer = done ? '' : frames.pop()!;
    frames.forEach(take);
    if (done) return result;
  }
}

const log = createLogger('device-events');
