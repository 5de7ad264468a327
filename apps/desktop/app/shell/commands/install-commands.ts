// Listens for what the open page and other screens ask of the shell. Each answer's code is loaded when it is first needed.

import { stored } from '../../core/host/device-storage.ts';
import { loadWhenOnline } from '../../core/host/lazy-named.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { ELEMENT_CREATE_EVENT, REMEDIATE_EVENT } from '../../core/window-events.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { galleryDoor } from '../open-page/gallery-door.ts';
import { type OpenFile, openFile } from '../open-page/open-file.ts';

/** In local storage: "1" has the upgrade of old forms offered on this device. */
const UPGRADE_SWITCH_KEY = 'lx_legacy_form_upgrade';

/** Works until the function that it answers is called. */
export function installCommands(): () => void {
  const stop = new AbortController();
  const on = (name: string, hear: (detail: CustomEvent['detail']) => unknown) =>
    window.addEventListener(name, (event) => hear((event as CustomEvent).detail), { signal: stop.signal });
  on(REMEDIATE_EVENT, async (request) => (await import('./remediation.ts')).remediate(request));
  on(ELEMENT_CREATE_EVENT, (message) => message?.channel && toEditorFrame(message.channel, message.payload));
  const ends = [
    openFile.subscribe(() => {
      const file = openFile.get();
      if (file && stored(UPGRADE_SWITCH_KEY) === '1') void offerFormUpgrade(file);
    }),
    onFrameReport('booking:config-open', async (widget) => {
      if (hasScreen('bookingDashboard'))
        await (await import('./booking-intent.ts')).onOpenBookingConfig(widget);
    }),
    onFrameReport('dashboard-action', async (asked) =>
      (await import('../creating/from-data/dashboard-doors.ts')).hearDashboard(asked),
    ),
    onFrameReport('gallery:config-open', (config) => galleryDoor()?.(config)),
  ];
  return () => {
    stop.abort();
    for (const end of ends) end();
  };
}

async function offerFormUpgrade(file: OpenFile): Promise<void> {
  const upgrade = await loadWhenOnline(() => import('./legacy-form.ts'));
  if (openFile.get()?.opening === file.opening) await upgrade?.offerLegacyFormUpgrade(file);
}
