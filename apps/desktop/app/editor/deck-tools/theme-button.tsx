// The tool at the foot of the deck's rail that opens its colours.
import { Palette } from 'lucide-react';
import { type ReactNode, Suspense, useCallback, useRef, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { DeckToolButton } from '../deck/rail-pieces.tsx';
import type { ThemePickerProps } from './theme-picker.tsx';

/**
 * The picker's code is fetched when it is first rendered, and the empty Suspense fallback shows
 * nothing until then.
 */
const ThemePicker = lazyNamed(() => import('./theme-picker.tsx'), 'ThemePicker');

export function ThemeButton(props: Omit<ThemePickerProps, 'at' | 'onClose'>): ReactNode {
  const { t } = useTranslation();
  const place = useRef<HTMLSpanElement>(null);
  const [at, setAt] = useState<ThemePickerProps['at'] | null>(null);
  // Kept in a ref, as a change of it needn't draw anything.
  const closedAt = useRef(0);
  // Stable across renders, since the picker hands it on to its own hooks.
  const close = useCallback(() => {
    closedAt.current = performance.now();
    setAt(null);
  }, []);
  // The press closes the picker first, so by the time of the click the button's handler is open
  // again. Without this check, the picker would come straight back.
  const open = () => {
    // The press of this very click has closed it.
    if (performance.now() - closedAt.current < 250) return;
    // The span is display: contents and has no box of its own, so the button inside it is
    // measured.
    const box = place.current!.firstElementChild!.getBoundingClientRect();
    setAt({ x: box.right + 8, y: box.top });
  };
  return (
    <span ref={place} style={{ display: 'contents' }}>
      <DeckToolButton
        label={t('deckTheme.title')}
        isOpen={at !== null}
        Icon={Palette}
        onToggle={at ? close : open}
      />
      {at && (
        <Suspense fallback={null}>
          <ThemePicker {...props} at={at} onClose={close} />
        </Suspense>
      )}
    </span>
  );
}
