/** Reads what the writer answers: events, each a line of JSON after "data:", with an empty line between. */
import type { DocAutocompleteReply } from '#shared/page/making/writer-ask.ts';

/** Events that can't be read are left out. */
export function eventsIn(text: string): DocAutocompleteReply[] {
  return text.split(/\r?\n\r?\n/).flatMap((piece) => {
    try {
      const event: unknown = JSON.parse(piece.replace(/^\s*data: ?/, ''));
      return typeof event === 'object' && event ? [event as DocAutocompleteReply] : [];
    } catch {
      return [];
    }
  });
}

/** The event that ends a reply which nobody watches; null when there is none, or it failed. */
export async function readWhole(reply: Promise<Response>): Promise<DocAutocompleteReply | null> {
  try {
    const answer = await reply;
    return answer.ok ? (eventsIn(await answer.text()).findLast(({ done }) => done) ?? null) : null;
  } catch {
    return null;
  }
}

/** Hands each event on as it arrives. */
export async function readEvents(
  answer: Response,
  heard: (event: DocAutocompleteReply) => void,
): Promise<void> {
  if (!answer.ok || !answer.body) throw new Error(`The writer answered ${answer.status}`);
  const reader = answer.body.pipeThrough(new TextDecoderStream()).getReader();
  let text = '';
  for (;;) {
    const { value, done } = await reader.read();
    text += value ?? '';
    const end = done ? text.length : lastBreak(text);
    for (const event of eventsIn(text.slice(0, end))) heard(event);
    text = text.slice(end);
    if (done) return;
  }
}

function lastBreak(text: string): number {
  return Math.max(0, text.lastIndexOf('\n\n'), text.lastIndexOf('\n\r\n'));
}
