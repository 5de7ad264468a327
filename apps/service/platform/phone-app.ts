// Stands in for the phone's own app and the stores that have it. On iPhones it counts as installed, on other phones the
// store comes first, so that both ways can be tried.
import { everybody, type Routes } from '../serving/area.ts';
import { servicePage } from '../serving/choice-page.ts';
import { refusal } from '../serving/refusal.ts';

const APP = '/phone-app';
const STORE = '/phone-app/store';

export const PHONE_STORES = { ios: { storeUrl: STORE }, android: { storeUrl: STORE } };

/** The scripted phone has it, unless its switches give it an older program. */
const LATEST = '2.4.0';
export const PHONE_RELEASES = {
  ios: { latest: LATEST, storeUrl: STORE },
  android: { latest: LATEST, storeUrl: STORE },
};

export const phoneAppRoutes: Routes = {
  /** An address that opens the app at the same place. */
  'POST /auth/native/open-link': everybody(async ({ request, json }) => {
    if (!/iPhone|iPad|iPod/.test(request.headers.get('user-agent') ?? '')) {
      return refusal(404, 'The app isn’t on this phone');
    }
    return { url: `${APP}?${new URLSearchParams({ next: String((await json()).next ?? '/app') })}` };
  }),
  /** The app would go there when it is opened for the first time. */
  'POST /auth/native/app-intent': everybody(() => undefined),
};

/** Null for another address. */
export function phoneAppPage(pathname: string): Response | null {
  if (pathname === STORE) {
    return servicePage('The store', '<p>Here a phone would show its store, with Lumivex in it.</p>');
  }
  if (pathname !== APP) return null;
  return servicePage('The app', '<p>Here the phone would open the app, at the place where you were.</p>');
}
