// The letters in which the font options of a design are written.
import { useEffect } from 'react';
import type { KitFontOption } from '#shared/service/designs.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { FONT_SERVICE } from '../../core/settings.ts';

const MARK = 'data-kc-fonts';

/** Asks the web-font service once for all options of a design together. On this computer nothing is asked for. */
export function useFontFaces(options: { fonts: readonly KitFontOption[] } | undefined): void {
  const address = fontAddress(options?.fonts ?? []);
  useEffect(() => {
    if (!address || isLocalContext()) return;
    const links = document.querySelectorAll(`link[${MARK}]`);
    if ([...links].some((link) => link.getAttribute(MARK) === address)) return;
    const link = document.createElement('link');
    link.rel = 'stylesheet';
    link.href = address;
    link.setAttribute(MARK, address);
    document.head.append(link);
  }, [address]);
}

/** Empty when there is nothing to ask for. */
export function fontAddress(fonts: readonly KitFontOption[]): string {
  const family = (name: string) => `family=${name.replaceAll(' ', '+')}`;
  const wanted = fonts.flatMap(({ query, display, body }) =>
    (query ?? `${family(display)}&${family(body)}`).split('&').filter(Boolean),
  );
  if (wanted.length === 0) return '';
  return `${FONT_SERVICE}/css2?${[...new Set([...wanted, 'display=swap'])].join('&')}`;
}

/** As CSS has it. What isn't there is shown in the page's own typeface for titles. */
export function familiesOf({ stacks, display }: KitFontOption): string {
  return stacks?.[0] ?? `"${display}", var(--ds-font-serif)`;
}
