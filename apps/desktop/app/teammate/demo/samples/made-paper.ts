// A paper that nobody has written, for a row that is made up while one plays: it holds what the row says, and looks like others.
import type { LibraryFile } from '../world/world.ts';

export function madePaper({
  ref,
  name,
  snippet,
}: {
  ref: string;
  name: string;
  snippet?: string;
}): LibraryFile {
  const title = name.replace(/\.\w+$/, '');
  const text = `
^ Harbour Studio | Harbour Street 7, 20457 Hamburg
# ${title}
${snippet || 'This is what we have agreed, so that nobody has to look it up in old letters.'}

## What it is about
- Ada keeps the first copy; the others are in the folder “Office”.
- Whoever changes something tells the others on the same day.
- It holds until there is a newer one.

## What is still open
Two small things wait for an answer. Ben asks for them this week, and writes them in here.

~ Ada Lindqvist | Ben Okafor`;
  return { ref, name, text, folder: '', owner: 'ada', days: 0, facts: {} };
}
