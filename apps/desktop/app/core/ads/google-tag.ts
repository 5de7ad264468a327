// Loads the Google tag into a web page, and tells it before it runs that it may keep nothing yet.
import { isDesktopAppPage } from '#shared/shell/local-hosts.ts';
import { tagConsent } from '../consent/ad-tags.ts';
import { mayReportAdEvents } from '../consent/cookies.ts';

/** Does nothing on the desktop program's own pages, and where no tag is set up. */
export function loadGoogleTag(tagId: string, page: { protocol: string; hostname: string } = location): void {
  if (!tagId || isDesktopAppPage(page)) return;
  try {
    const calls: unknown[] = (window.dataLayer ??= []);
    // The tag takes only the arguments object itself for a call.
    window.gtag ??= function gtag() {
      // biome-ignore lint/complexity/noArguments: see above.
      calls.push(arguments);
    };
    const isGranted = mayReportAdEvents();
    window.gtag('consent', 'default', tagConsent(isGranted));
    window.gtag('set', 'ads_data_redaction', !isGranted);
    window.gtag('js', new Date());
    window.gtag('config', tagId);
    const script = document.createElement('script');
    script.async = true;
    script.src = `https://www.googletagmanager.com/gtag/js?id=${encodeURIComponent(tagId)}`;
    document.head.append(script);
  } catch {
    // The page works without it.
  }
}
