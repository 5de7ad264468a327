/** For tests: pastes, copies and cuts as the browser announces them, at the element that has the keyboard. */
import { SAMPLES } from './clipboard-samples.ts';
import { OWN_COPY_TYPE } from './document-copy.ts';

const TYPES = { html: 'text/html', text: 'text/plain', rtf: 'text/rtf', own: OWN_COPY_TYPE } as const;

export type Clipboard = Partial<Record<keyof typeof TYPES, string>>;

/** Answers whether the paste was taken over; one that was not is the browser's. */
export function paste(content: Clipboard, files: readonly File[] = []): boolean {
  const data = new DataTransfer();
  for (const kind of Object.keys(TYPES) as (keyof Clipboard)[]) {
    if (content[kind]) data.setData(TYPES[kind], content[kind]);
  }
  for (const file of files) data.items.add(file);
  return !announce('paste', data);
}

/** What a copy or a cut puts on the clipboard. */
export function copied(type: 'copy' | 'cut'): Clipboard {
  const data = new DataTransfer();
  announce(type, data);
  return {
    html: data.getData('text/html'),
    text: data.getData('text/plain'),
    own: data.getData(OWN_COPY_TYPE),
  };
}

/** Copies, cuts or pastes something, and says what: a step for tests that do random things. */
export function clipboardStep(random: (below: number) => number): string {
  const way = random(6);
  if (way < 2) {
    const taken = copied(way ? 'copy' : 'cut');
    if (taken.html) kept = taken;
    return way ? 'copy' : 'cut';
  }
  if (way === 2 && kept) {
    paste(kept);
    return 'paste what was copied';
  }
  const sample = SAMPLES[random(SAMPLES.length)]!;
  paste(sample);
  return `paste from ${sample.from.split(':')[0]}`;
}

/** A run that is to be the same every time begins with nothing copied. */
export function emptyClipboard(): void {
  kept = null;
}

let kept: Clipboard | null = null;

function announce(type: string, clipboardData: DataTransfer): boolean {
  const event = new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true });
  return document.activeElement!.dispatchEvent(event);
}
