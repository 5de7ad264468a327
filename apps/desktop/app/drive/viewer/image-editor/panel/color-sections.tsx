// The filter looks, each shown on the picture itself, and the sliders of light and colour.
import { type ReactNode, useMemo } from 'react';
import { FILTER_IDS, type FilterId, SLIDER_IDS } from '#shared/service/image-routes.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { filterMatrix } from '../color-matrix.ts';
import type { Bitmap } from '../decode-picture.ts';
import { drawCovering, readableContext, recolour } from '../draw-picture.ts';
import { Slider } from '../slider.tsx';
import type { Studio } from '../use-studio.ts';
import { PanelSection } from './panel-section.tsx';

/**
 * Holds no values of its own: sliders and looks both read from the recipe and replace it with a
 * changed copy, so that each keeps what the other has set.
 */
export function ColorSections({ studio: { cur, recipe, setRecipe } }: { studio: Studio }): ReactNode {
  const { t, locale } = useTranslation();
  // Made from the picture without its adjustments, so a swatch shows the look alone and not the
  // sliders.
  const swatches = useFilterSwatches(cur.picture.source);
  // Puts a plus before positive values: 25 is shown as +25, and 0 stays without a sign.
  const signed = useMemo(() => new Intl.NumberFormat(locale, { signDisplay: 'exceptZero' }), [locale]);
  return (
    <>
      <PanelSection title={t('imageEditor.light')}>
        {SLIDER_IDS.map((id) => (
          <Slider
            key={id}
            label={t(`imageEditor.slider.${id}`)}
            shown={signed.format(recipe.adjust[id])}
            min={-100}
            max={100}
            rest={0}
            value={recipe.adjust[id]}
            onChange={(value) => setRecipe({ ...recipe, adjust: { ...recipe.adjust, [id]: value } })}
          />
        ))}
      </PanelSection>
      <PanelSection title={t('imageEditor.look')} value={t(`imageEditor.filter.${recipe.filter}`)}>
        <div className="ie-filters">
          {FILTER_IDS.map((filter) => (
            <button
              key={filter}
              type="button"
              aria-pressed={filter === recipe.filter}
              onClick={() => setRecipe({ ...recipe, filter })}
            >
              {swatches.has(filter) && <img src={swatches.get(filter)} alt="" draggable={false} />}
              {t(`imageEditor.filter.${filter}`)}
            </button>
          ))}
        </div>
      </PanelSection>
    </>
  );
}

/**
 * A square, so a picture of 300 by 200 shows its middle 200 by 200.
 */
const SWATCH = { width: 112, height: 112 };

/** Empty when the picture's pixels can't be read back. */
function useFilterSwatches(source: Bitmap): Map<FilterId, string> {
  // Drawn again only for another source, and so not at every move of a slider.
  return useMemo(() => {
    const swatches = new Map<FilterId, string>();
    const context = readableContext(SWATCH);
    if (!context) return swatches;
    try {
      drawCovering(context, source);
      // The uncoloured pixels are kept, because `recolour` overwrites the canvas. Putting them
      // back before each look keeps the looks from adding up.
      const plain = context.getImageData(0, 0, SWATCH.width, SWATCH.height);
      for (const filter of FILTER_IDS) {
        context.putImageData(plain, 0, 0);
        recolour(context, filterMatrix(filter));
        swatches.set(filter, context.canvas.toDataURL('image/jpeg', 0.8));
      }
    } catch {
      // Reading pixels back throws when the browser forbids it. Then all swatches are dropped, and
      // the buttons show their names only.
      swatches.clear();
    }
    return swatches;
  }, [source]);
}
