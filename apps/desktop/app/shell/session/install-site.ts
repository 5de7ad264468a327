// Hands the public pages what they need of the program.
import { type OuterScreen, SHOWN_EVERYWHERE } from '../../accounts/outer-addresses.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { installSiteHost } from '../../marketing/frame/site-host.ts';

const loadAccount = () => import('./site-account.ts');

/** `screens` are all that there are beside the app. */
export function installSite(screens: readonly OuterScreen[]): void {
  const isOpenHere = (screen: OuterScreen) => !isLocalContext() || SHOWN_EVERYWHERE.has(screen);
  installSiteHost({
    pages: new Set(screens.filter(isOpenHere)),
    signOut: async () => (await loadAccount()).signOutOfSite(),
    feedRun: async () => (await import('./site-feed-run.ts')).feedRun(),
    takeAccount: async (...given) => (await loadAccount()).takeSiteAccount(...given),
  });
}
