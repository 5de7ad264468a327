// The program's window when it drives no browser: whatever tabs the person has open at its address.
import type { AppWindow, WindowOptions } from '../host.ts';
import { PageContents } from './page-contents.ts';

export class TabWindow implements AppWindow {
  readonly contents: PageContents;
  readonly url: string;

  constructor({ partition, url }: WindowOptions) {
    this.contents = new PageContents(partition, url, null);
    this.url = url;
  }

  isShown(): boolean {
    return this.contents.isShown();
  }

  /** Tabs come to the front only by the person's own hand. */
  show(): void {}

  hide(): void {}

  close = (): void => {
    this.contents.happened('gone');
  };
}
