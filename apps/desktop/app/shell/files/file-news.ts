// What this window does to files, told to the others that the person has open on this computer. The hosted service
// tells everybody itself; the workspace on this computer has nobody else to do it.
import type { ExternalChange } from '#shared/service/sync-events.ts';
import { followFileChannel, ownFileChannel } from '../../core/host/file-channel.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { FILE_WRITTEN_EVENT, PAGE_FOUND_EVENT, type PageFound } from '../../core/window-events.ts';
import { onExternalChange } from '../open-page/changes/workspace-events.ts';

/** The one that hears: by another, this window itself would follow all that it has done, and read its folders twice. */
let channel: BroadcastChannel | null = null;

/** Hears of the other windows until the function that it answers is called. */
export function installFileNews(): () => void {
  const heard = followFileChannel(onExternalChange);
  channel = heard;
  const onFound = (event: Event): void => {
    const change = { type: 'rename', ...(event as CustomEvent<PageFound>).detail } as const;
    onExternalChange(change);
    tellOfChange(change);
  };
  const onWritten = (event: Event): void =>
    tellOfChange({ type: 'written', filePath: (event as CustomEvent<string>).detail });
  window.addEventListener(PAGE_FOUND_EVENT, onFound);
  window.addEventListener(FILE_WRITTEN_EVENT, onWritten);
  return () => {
    window.removeEventListener(PAGE_FOUND_EVENT, onFound);
    window.removeEventListener(FILE_WRITTEN_EVENT, onWritten);
    heard.close();
    channel = null;
  };
}

export function tellOfChange(change: ExternalChange): void {
  if (!isLocalContext() || typeof BroadcastChannel === 'undefined') return;
  channel ??= ownFileChannel();
  channel.postMessage(change);
}

export function notifyFileCreated(filePath: string): void {
  tellOfChange({ type: 'created', filePath });
}
