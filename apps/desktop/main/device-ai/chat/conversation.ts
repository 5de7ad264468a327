// A chat as a model reads it, as much of it as has room.

export interface ChatMessage {
  /** "user" is the person. */
  role: string;
  content: string;
}

export interface FittedConversation {
  window: string;
  task: string;
  kept: number;
  dropped: number;
}

export interface TranslationSegment {
  html: string;
}

const MOST_SHORTENINGS = 4;
const LEAST_CHARACTERS = 200;
const TRANSLATION_RUN = 1500;

/**
 * With no messages this is empty even when `dropped` is true, so the note about left-out messages
 * only ever stands above messages that were kept.
 */
export function conversationText(messages: readonly ChatMessage[], dropped: boolean): string {
  if (messages.length === 0) return '';
  const entries = messages.map(({ role, content }) => {
    const who = role === 'user' ? 'person' : 'lumivex';
    return `<${who}>\n${content.trim()}\n</${who}>`;
  });
  const left = dropped ? '(earlier messages left out)\n' : '';
  return `<conversation>\n${left}${entries.join('\n')}\n</conversation>\n`;
}

/** `making` names what the last message asks to have made. */
export async function fitConversation(
  history: readonly ChatMessage[],
  budget: number,
  count: (text: string) => Promise<number>,
  making = '',
): Promise<FittedConversation> {
  const messages = history.filter(({ content }) => content.trim());
  const earlier = messages.slice(0, -1);
  let last = messages.at(-1)?.content ?? '';
  let task = taskOf(last, making);
  let used = await count(task);
  for (let shortened = 0; used > budget && shortened < MOST_SHORTENINGS; shortened++) {
    // Keeps the end of the message, in proportion to how far the task overshoots and with 15% to
    // spare: 4000 characters counted as 2000 against a budget of 1000 become the last 1700. As it
    // is never cut below 200 characters, the task can still exceed the budget after the last pass.
    last = last.slice(-Math.max(LEAST_CHARACTERS, Math.floor(((last.length * budget) / used) * 0.85)));
    task = taskOf(last, making);
    used = await count(task);
  }
  let room = budget - used;
  const kept: ChatMessage[] = [];
  for (const message of earlier.toReversed()) {
    // Goes back from the newest and stops at the first message that doesn't fit, so that what is
    // kept has no gaps. Once the room is used up, 1 is taken off without counting, which ends the
    // loop.
    room -= room > 0 ? await count(conversationText([message], false)) : 1;
    if (room < 0) break;
    kept.unshift(message);
  }
  const dropped = earlier.length - kept.length;
  return { window: conversationText(kept, dropped > 0), task, kept: kept.length, dropped };
}

function taskOf(message: string, making: string): string {
  return `${making ? `The person asks for ${making} to be made.\n` : ''}<message>\n${message.trim()}\n</message>`;
}

/** In order; a segment that is too long makes a run of its own. */
export function translateRuns<Segment extends TranslationSegment>(
  segments: readonly Segment[],
  most = TRANSLATION_RUN,
): Segment[][] {
  const runs: Segment[][] = [];
  let length = 0;
  for (const segment of segments) {
    const run = runs.at(-1);
    // With at most 1500, segments of 900, 500 and 200 characters make two runs: 1400 still fits,
    // 1600 doesn't.
    if (run && length + segment.html.length <= most) run.push(segment);
    else {
      runs.push([segment]);
      length = 0;
    }
    length += segment.html.length;
  }
  return runs;
}
