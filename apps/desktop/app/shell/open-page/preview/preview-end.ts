// However the person leaves the full-screen preview, also by Back or to a folder, the screen is given back.
import { place } from '../../place/place.ts';
import { leaveFullScreen } from './full-screen.ts';
import { NO_RETURN, returnPoint } from './return-point.ts';

/** Works until the function that it answers is called. */
export function installPreviewEnd(): () => void {
  let wasOpen = place.get().fullscreenPreview;
  return place.subscribe(() => {
    const isOpen = place.get().fullscreenPreview;
    if (wasOpen && !isOpen) {
      returnPoint.set(NO_RETURN);
      leaveFullScreen();
    }
    wasOpen = isOpen;
  });
}
