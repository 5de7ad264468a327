// One opening of a page, for whatever acts on it after a wait: an upload, an answer, a question to the person. Take the
// handle when it is asked for. What it sends lands in that page or nowhere, whichever page is open by then.
//
//   const page = thisOpening();
//   const picture = await upload(file);
//   if (!page.send('toolbar:action', insert(picture))) tellThatItWasLeft();
import type { HostChannel, HostToFrame } from '#shared/frame/frame-channels.ts';
import { toEditorFrame } from './frame-target.ts';

export interface PageOpening {
  /** Where the page lies now. Empty when none was open. */
  readonly filePath: string;
  /** The same page, opened anew, is another opening. */
  isOpen(): boolean;
  /** The page as the person has it, or as they left it. */
  text(): string;
  /** False when the page isn't open any more: nothing was sent. */
  send<C extends HostChannel>(channel: C, ...args: HostToFrame[C]): boolean;
}

/** The record of an open page. Each opening has its own. */
export type OpenedPage = Pick<PageOpening, 'filePath' | 'text'>;

let open: OpenedPage | null = null;

/** For the shell alone. */
export function setOpenedPage(page: OpenedPage | null): void {
  open = page;
}

/** The opening of this moment. */
export function thisOpening(): PageOpening {
  const page = open;
  const isOpen = () => open === page;
  return {
    get filePath() {
      return page?.filePath ?? '';
    },
    isOpen,
    text: () => page?.text() ?? '',
    send(channel, ...args) {
      if (!isOpen()) return false;
      toEditorFrame(channel, ...args);
      return true;
    },
  };
}
