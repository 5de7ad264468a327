// The colours that a bar offers: the usual ones, those that were picked last, one's own, and none.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useRest } from '../../core/kit/controls/use-rest.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import {
  COLOR_MODE_PALETTE,
  type ColorMode,
  ensureToolPartsStyles,
  Tile,
  toHexColor,
} from '../../editor/popup/tools/tool-parts.tsx';
import { loadRecentColors, rememberColor } from './recent-colors.ts';

export interface ColorGridProps {
  mode: ColorMode;
  /** Replaces the mode's own colours. */
  palette?: readonly string[];
  color: string | null | undefined;
  onPick(color: string): void;
}

/**
 * Milliseconds given to useRest before a colour of one's own is applied.
 */
const SETTLES_MS = 180;

export function ColorGrid({
  mode,
  palette = COLOR_MODE_PALETTE[mode],
  color,
  onPick,
}: ColorGridProps): ReactNode {
  const { t } = useTranslation();
  ensureToolPartsStyles();
  // Read once when the grid mounts, so a colour remembered meanwhile joins the row only at the
  // next mount.
  const [recents] = useState(loadRecentColors);
  const [own, setOwn] = useState<string | null>(null);
  const rest = useRest(SETTLES_MS);
  // Whether a press or key has reached this window since the last pick of one's own. A ref, as the
  // waiting callback must read the newest value and nothing drawn depends on it.
  const isPressed = useRef(false);
  // Tiles are compared with this by strict equality, so palette colours must be written just as
  // toHexColor writes them to show as selected.
  const chosen = toHexColor(color);
  useEffect(() => {
    const press = () => {
      isPressed.current = true;
    };
    // Listened to in the capture phase on window, so a handler further in that stops the event
    // cannot hide it. Escape is thus noted before the popover closes.
    const events = ['pointerdown', 'keydown'];
    for (const event of events) window.addEventListener(event, press, true);
    return () => {
      for (const event of events) window.removeEventListener(event, press, true);
    };
  }, []);
  const pickOwn = (picked: string) => {
    setOwn(picked);
    // Cleared at each pick, so only what is pressed afterwards counts as the way of closing.
    isPressed.current = false;
    // Taken at the pick and not in the callback, so the check is about the page opening in which
    // the colour was picked.
    const { isOpen } = thisOpening();
    rest.soon((isLeaving) => {
      // Whoever has closed it with a press in the page has selected something else by now.
      if (!isOpen() || (isLeaving && !isPressed.current)) return;
      // Reached only when the colour is really applied, so a dropped pick is not remembered
      // either.
      rememberColor(picked);
      onPick(picked);
    });
  };
  // Serves both the palette and the recents, and applies at once without remembering. The name is
  // looked up without the hash, '#0c716b' as 'color.0c716b', and falls back to the hex itself.
  const tile = (each: string) => (
    <Tile
      key={each}
      color={each}
      selected={each === chosen}
      title={t(`color.${each.slice(1)}`, { defaultValue: each })}
      onClick={() => onPick(each)}
    />
  );
  return (
    <div className="cg">
      <div className="cg-row">
        {palette.map(tile)}
        {mode !== 'text' && (
          <Tile kind="none" title={t('format.noColor')} onClick={() => onPick('transparent')} />
        )}
        <Tile
          kind="custom"
          title={t('format.ownColor')}
          pickValue={own ?? chosen ?? '#0c716b'}
          onPick={pickOwn}
        />
      </div>
      {recents.length > 0 && (
        <>
          <div className="cg-name">{t('format.recentColors')}</div>
          <div className="cg-row">{recents.map(tile)}</div>
        </>
      )}
    </div>
  );
}
