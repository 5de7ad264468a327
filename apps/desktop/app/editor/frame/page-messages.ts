// Takes what the open page's frame says to everybody who listens for it.
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { openFromPage } from '../view/typed-after-enter.ts';

/** What the page's keys open here, with a field to type in. */
const OPENED_BY_KEY: ReadonlySet<unknown> = new Set<DocUiMessage['open']>(['menus', 'find', 'openFile']);

export function takePageMessage(channel: string, payload: unknown): void {
  const take = () => takeFrameReport(channel, payload);
  const isSearch = channel === 'doc:ui' && OPENED_BY_KEY.has((payload as DocUiMessage | undefined)?.open);
  if (isSearch) openFromPage(take);
  else take();
}
