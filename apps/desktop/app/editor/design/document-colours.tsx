// The colours that a document can wear: its own, a theme, or two colours that the person chooses.
import { type ReactNode, useEffect, useState } from 'react';
import {
  customDocThemeColors,
  customDocThemeId,
  docThemeById,
  docThemes,
} from '#shared/documents/doc-themes.ts';
import { useRest } from '../../core/kit/controls/use-rest.ts';
import { staggerStyle } from '../../core/kit/movement/entrance.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { ColorWell } from './color-well.tsx';
import { MiniPage, PLAIN_PALETTE } from './mini-page.tsx';
import './design.css';

/** Each colour becomes an undo step. */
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
  const rest = useRest(REST_MS);
  const mix = (id: string) => {
    setMixing(id);
    rest.soon(() => onPick(id));
  };
  const stopMixing = () => {
    rest.drop();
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
        onChange={(colour) => mix(customDocThemeId(colour, text))}
      />
      <ColorWell
        label={t('doc.textColour')}
        value={text}
        onChange={(colour) => mix(customDocThemeId(background, colour))}
      />
    </>
  );
}
