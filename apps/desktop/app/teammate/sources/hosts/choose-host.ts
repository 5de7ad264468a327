// Where a look elsewhere runs: in the computer's own program where this page has one, else in the page.
import { useMemo } from 'react';
import type { TeammateW3 } from '#shared/shell/teammate-agent.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { driveStatus } from '../drive/drive-status.ts';
import { desktopSourcesHost } from './desktop-host.ts';
import { callPageWorker } from './page-worker.ts';
import { pagePickFolder } from './pick-folder.ts';
import type { SourcesHost } from './sources-host.ts';
import { webSourcesHost } from './web-host.ts';

/** Null where nothing can be looked through. */
export function sourcesHostFor(host: TeammateHost): SourcesHost | null {
  const agent = (window as { teammateW3?: TeammateW3 }).teammateW3;
  if (typeof agent?.invoke === 'function') return desktopSourcesHost(agent);
  const pickFolder = pagePickFolder();
  // A phone's program opens another window elsewhere, where nobody would meet the worker.
  const drive = driveStatus().enabled && !isNativeShell();
  if (!host.sendChosenFiles || !(pickFolder || drive)) return null;
  return webSourcesHost({ call: callPageWorker(host.sendChosenFiles.bind(host)), pickFolder, drive });
}

export function useSourcesHost(host: TeammateHost): SourcesHost | null {
  return useMemo(() => sourcesHostFor(host), [host]);
}
