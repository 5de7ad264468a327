// The typefaces of the ad agent's screen.
import { useEffect } from 'react';

/** The program's own: no other host is asked. */
export const FONTS_HREF = '/static/fonts.css';

const LINK_ID = 'corvane-fonts';

/** Asks for them once, unless they are here by another way. Without them, the system's own serve. */
export function useFonts(): void {
  useEffect(() => {
    try {
      if (document.getElementById('gs-fonts') || document.getElementById(LINK_ID)) return;
      const link = document.createElement('link');
      link.id = LINK_ID;
      link.rel = 'stylesheet';
      link.href = FONTS_HREF;
      document.head.append(link);
    } catch {
      // As above.
    }
  }, []);
}
