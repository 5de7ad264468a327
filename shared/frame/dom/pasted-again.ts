import type { Pasted } from '../pasted.ts';

/** Only while the event is being told. */
export function pastedBy({ clipboardData }: ClipboardEvent): Pasted {
  const types = clipboardData?.types.filter((type) => type !== 'Files') ?? [];
  return {
    texts: Object.fromEntries(types.map((type) => [type, clipboardData!.getData(type)])),
    files: [...(clipboardData?.files ?? [])],
  };
}

/** Offers it to everybody who takes pastes. Answers whether somebody has; else its words are left to be written. */
export function pasteAgain(target: Element, { texts, files }: Pasted): boolean {
  const clipboardData = new DataTransfer();
  for (const [type, text] of Object.entries(texts)) clipboardData.setData(type, text);
  for (const file of files) clipboardData.items.add(file);
  return !target.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
}
