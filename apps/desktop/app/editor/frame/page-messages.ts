// Takes what the open page's frame says to everybody who listens for it.
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { openFromPage } from '../view/typed-after-enter.ts';

/** Each has a field to type in. */
const SEARCHES: ReadonlySet<unknown> = new Set<DocUiMessage['open']>(['menus', 'find', 'openFile']);

export function takePageMessage(channel: string, payload: unknown): void {
  const take = () => takeFrameReport(channel, payload);
  const isSearch = channel === 'doc:ui' && SEARCHES.has((payload as DocUiMessage | undefined)?.open);
  if (isSearch || channel === 'shortcuts:open') openFromPage(take);
  else take();
}
