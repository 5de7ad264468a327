// Takes what the open page's frame says to everybody who listens for it.
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { openFromPage } from '../view/typed-after-enter.ts';

export function takePageMessage(channel: string, payload: unknown): void {
  const take = () => takeFrameReport(channel, payload);
  const keysFollow = channel === 'doc:ui' && (payload as DocUiMessage | undefined)?.keysFollow === true;
  if (keysFollow || channel === 'shortcuts:open') openFromPage(take);
  else take();
}
