// The address may ask for the person's own settings: "?settings=profile". They open once it is known who is there, and
// when Forward leads back to them.
import { readSettingsParam } from '../../accounts/settings/settings-param.ts';
import { openOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { session } from '../../core/session/session.ts';

/** Works until the function that it answers is called. */
export function installAccountSettings(): () => void {
  let asked = readSettingsParam();
  const open = (): void => {
    const { user, authChecked } = session.get();
    if (asked === null || !authChecked || !user) return;
    openOverlay('settings', asked);
    asked = null;
  };
  const follow = (): void => {
    asked = openOverlays.get().has('settings') ? null : readSettingsParam();
    open();
  };
  const end = session.subscribe(open);
  window.addEventListener('popstate', follow);
  return () => {
    end();
    window.removeEventListener('popstate', follow);
  };
}
