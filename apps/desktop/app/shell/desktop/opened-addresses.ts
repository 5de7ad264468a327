// What the program is asked to open while it runs: a page of this computer, or a link to a place of the app.
import { inAppPath, moveInApp } from '../../core/boot/app-links.ts';
import { localWorkspaceBridge } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { appPathFromNativeUrl } from '../../core/phone/app-path.ts';
import { linkForOthers } from '../../core/service/link-for-others.ts';
import { translateStandalone } from '../../core/words/translate.ts';

export function installOpenedAddresses(signal: AbortSignal): void {
  const ends = [
    window.veskarune.onMenuEvent('deep-link', openAddress),
    localWorkspaceBridge()?.onOpened?.(moveInApp),
  ];
  for (const end of ends) if (end) signal.addEventListener('abort', end);
}

/** The same place has one address here, and another one for everybody else. */
function openAddress(address: string): void {
  const path =
    appPathFromNativeUrl(address) ?? appPathFromNativeUrl(address, new URL(linkForOthers('/')).origin);
  if (path === null) showToast(translateStandalone('desktop.notOurs'), { kind: 'info' });
  else if (inAppPath(path) === null) location.assign(path);
  else moveInApp(path);
}
