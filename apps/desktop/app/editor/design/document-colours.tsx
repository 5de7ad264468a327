// The colours that a document can wear: its own, a theme, or two colours that the person chooses.
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  customDocThemeColors,
  customDocThemeId,
  docThemeById,
  docThemes,
} from '#shared/documents/doc-themes.ts';
import { staggerStyle } from '../../core/kit/movement/entrance.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ColorWell } from './color-well.tsx';
import { MiniPage, PLAIN_PALETTE } from './mini-page.tsx';
import './design.css';

/** A colour picker tells of every colour that the pointer passes; only one that it rests on becomes an undo step. */
const REST_MS = 200;

/** `chosen` and `onPick` speak of a theme's id; null is none. */
export function DocumentColours({
  chosen,
  onPick,
}: {
  chosen: string | null;
  onPick(id: string | null): void;
}): ReactNode {
  const { t } = useTranslation();
  const [mixing, setMixing] = useState<string | null>(null);
  const isWaiting = useRef(false);
  const pickMixed = useEffectEvent(() => {
    if (!isWaiting.current) return;
    isWaiting.current = false;
    onPick(mixing);
  });
  useEffect(() => {
    if (mixing === null) return;
    isWaiting.current = true;
    const timer = setTimeout(() => pickMixed(), REST_MS);
    return () => clearTimeout(timer);
  }, [mixing]);
  // Whoever closes the panel right away has rested on the last colour.
  useEffect(() => () => pickMixed(), []);
  const stopMixing = () => {
    isWaiting.current = false;
    setMixing(null);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page has taken the colours, or others.
  useEffect(stopMixing, [chosen]);

  const palette = docThemeById(chosen) ?? PLAIN_PALETTE;
  const { background, text } = customDocThemeColors(mixing ?? chosen) ?? {
    background: palette.paper,
    text: palette.heading,
  };
  return (
    <>
      <div className="dp-panel dp-themes" data-testid="doc-themes">
        {[null, ...docThemes()].map((theme, index) => {
          const name = t(`doc.theme.${theme?.id ?? 'none'}`);
          return (
            <button
              key={name}
              type="button"
              aria-pressed={chosen === (theme?.id ?? null)}
              aria-label={name}
              title={name}
              style={staggerStyle(index)}
              onClick={() => {
                stopMixing();
                onPick(theme?.id ?? null);
              }}
            >
              <MiniPage palette={theme ?? PLAIN_PALETTE} />
            </button>
          );
        })}
      </div>
      <h3 className="dp-label">{t('doc.ownColours')}</h3>
      <ColorWell
        label={t('doc.pageColour')}
        value={background}
        onChange={(colour) => setMixing(customDocThemeId(colour, text))}
      />
      <ColorWell
        label={t('doc.textColour')}
        value={text}
        onChange={(colour) => setMixing(customDocThemeId(background, colour))}
      />
    </>
  );
}
