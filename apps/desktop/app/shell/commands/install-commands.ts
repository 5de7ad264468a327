// Listens for what the open page and other screens ask of the shell. Each answer's code is loaded when it is first needed.

import { hasScreen } from '../../core/overlays/known-screens.ts';
import { ELEMENT_CREATE_EVENT, REMEDIATE_EVENT } from '../../core/window-events.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { galleryDoor } from '../open-page/gallery-door.ts';
import { openFile } from '../open-page/open-file.ts';
import { offerLegacyFormUpgrade } from './legacy-form.ts';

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
      if (file) void offerLegacyFormUpgrade(file);
    }),
    onFrameReport('booking:config-open', async (widget) => {
      if (hasScreen('bookingDashboard'))
        await (await import('./booking-intent.ts')).onOpenBookingConfig(widget);
    }),
    onFrameReport('gallery:config-open', (config) => galleryDoor()?.(config)),
  ];
  return () => {
    stop.abort();
    for (const end of ends) end();
  };
}
