// The tool that opens with the page that is opened next: what somebody has asked for is about that one.
import type { DocUiRequest } from '#shared/frame/doc-ui-message.ts';

let next: DocUiRequest | null = null;

export function openInNextPage(name: DocUiRequest | null): void {
  next = name;
}

export function toolOfNextPage(): DocUiRequest | null {
  return next;
}
