// What a tool answers, cut to the room that a model has for it.
import { cutWhole } from '#shared/text/cut-whole.ts';

const CUT = '(Cut here: there is no room for more. Answer with what you have read.)';
/** In tokens, of the line above in any vocabulary. */
const CUT_ROOM = 40;
const MOST_TRIES = 8;

/** `room` is in tokens. Of a text that is too long the beginning is kept, with a word that it is cut. */
export async function cutToTokens(
  text: string,
  room: number,
  count: (text: string) => Promise<number>,
): Promise<string> {
  let used = await count(text);
  if (used <= room) return text;
  const most = room - CUT_ROOM;
  let kept = text;
  for (let tries = 0; kept && used > most; tries++) {
    const share = tries < MOST_TRIES ? Math.max(0, most / used) * 0.95 : 0;
    kept = cutWhole(kept, Math.floor(kept.length * share));
    used = kept ? await count(kept) : 0;
  }
  return [kept.trimEnd(), CUT].filter(Boolean).join('\n');
}
