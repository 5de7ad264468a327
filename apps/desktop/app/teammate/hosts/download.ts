import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';

/** Each file that isn't on the disk yet goes to the person's downloads, under its own name. False when there was none. */
export function download({ entries, ...file }: ReceivedFile): boolean {
  const here = (entries ?? [file]).filter(({ url, savedPath }) => url && !savedPath);
  for (const { url, name } of here) {
    const link = document.createElement('a');
    link.href = url!;
    link.download = name;
    link.click();
  }
  return here.length > 0;
}
