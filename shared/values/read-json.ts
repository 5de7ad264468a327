// Megabytes of JSON, such as the list of a very large folder: to read them at once would hold up a picture.

import { nextTask } from './next-task.ts';

/** What is shorter is read within a few milliseconds. */
const LONG = 500_000;
const PART = 50_000;
/** How long reading may go on without a pause. */
const TURN_MS = 4;

/** Stands for the list in what is around it. */
const PLACE = 'The list is here';

/** Answers what `JSON.parse` does. Where nearly all of a long text is one list of records, it pauses between them. */
export async function readJson(text: string): Promise<unknown> {
  if (text.length < LONG) return JSON.parse(text);
  const from = text.indexOf('[{') + 1;
  const to = text.lastIndexOf('}]') + 1;
  if (from === 0 || to - from < text.length - PART) return JSON.parse(text);
  const items: unknown[] = [];
  let places = 0;
  try {
    // If the list began in the middle of a text, the mark would end that, and this couldn't be read.
    const answer = JSON.parse(`${text.slice(0, from)}"${PLACE}"${text.slice(to)}`, (_, value) => {
      if (!Array.isArray(value) || value[0] !== PLACE) return value;
      places++;
      return items;
    });
    let turnEnds = performance.now() + TURN_MS;
    for (let at = from; at < to; ) {
      const next = text.indexOf('},{', at + PART) + 1;
      const end = next > 0 && next < to ? next : to;
      // A part that ends within a record can't be read.
      for (const item of JSON.parse(`[${text.slice(at, end)}]`)) items.push(item);
      at = end + 1;
      if (performance.now() < turnEnds) continue;
      await nextTask();
      turnEnds = performance.now() + TURN_MS;
    }
    if (places === 1) return answer;
  } catch {
    // Its records hold lists of their own, or it is no JSON.
  }
  return JSON.parse(text);
}
