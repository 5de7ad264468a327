// The tool that opens with the page that is opened next: what somebody has asked for is about that one.
import type { DocUiRequest } from '#shared/frame/doc-ui-message.ts';

let next: { name: DocUiRequest | null; filePath?: string } = { name: null };

/** With a path, it is meant for that page alone. */
export function openInNextPage(name: DocUiRequest | null, filePath?: string): void {
  next = { name, filePath };
}

export function toolOfNextPage(filePath: string): DocUiRequest | null {
  return next.filePath === undefined || next.filePath === filePath ? next.name : null;
}
