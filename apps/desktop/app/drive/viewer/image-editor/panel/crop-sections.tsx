// The shape of the crop, and how many pixels the saved picture gets.

import { Link2, Link2Off } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { MOST_SIDE_PX } from '#shared/service/image-routes.ts';
import { IconButton } from '../../../../core/kit/controls/button.tsx';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { cropForAspect } from '../crop.ts';
import { orientedSize, outputSize, withCrop, withSide } from '../recipe.ts';
import type { Studio } from '../use-studio.ts';
import { PanelSection } from './panel-section.tsx';

/**
 * Width first, then height; the same two numbers make the label, so 16 and 9 give "16:9" and a
 * ratio of about 1.78.
 */
const RATIOS = [
  [1, 1],
  [4, 3],
  [3, 4],
  [3, 2],
  [2, 3],
  [16, 9],
  [9, 16],
] as const;

export function CropSections({
  studio: { cur, recipe, aspect, choose, setRecipe },
}: {
  studio: Studio;
}): ReactNode {
  const { t } = useTranslation();
  // Belongs to this panel and not to the recipe: it only decides whether a typed side takes the
  // other along.
  const [isLinked, setIsLinked] = useState(true);
  const { natural } = cur.picture;
  // Measured after the turn: a picture of 300 by 200 turned by 90 degrees counts as 200 by 300,
  // and its original shape is then 2 to 3.
  const { width, height } = orientedSize(natural, recipe.rotate);
  const output = outputSize(natural, recipe);
  const shapes = [
    { label: t('imageEditor.aspect.original'), ratio: width / height },
    ...RATIOS.map(([across, down]) => ({ label: `${across}:${down}`, ratio: across / down })),
  ];
  // The picture's own shape may be one of the others too: the later name is the more exact.
  const locked = shapes.findLast(({ ratio }) => aspect !== 'free' && Math.abs(ratio - aspect) < 1e-9);

  // A ratio replaces the crop at once, fitted to the turned picture, whereas choosing the free
  // shape leaves the crop as it is.
  const lock = (ratio: number): void => {
    choose({ aspect: ratio });
    setRecipe(withCrop(recipe, cropForAspect(width, height, ratio)));
  };
  // Called as a function and not used as a component: one defined in here would be new at each
  // render, and its field would lose the focus and the typed text. Both fields show the computed
  // output, so a linked change appears in the other one too.
  const side = (name: 'width' | 'height'): ReactNode => (
    <SideField
      label={t(`imageEditor.${name}`)}
      pixels={output[name]}
      onPixels={(pixels) => setRecipe(withSide(recipe, natural, name, pixels, isLinked))}
    />
  );
  // Needs its capital letter, as JSX takes a lower-case name for an HTML element.
  const Link = isLinked ? Link2 : Link2Off;

  return (
    <>
      <PanelSection title={t('imageEditor.shape')}>
        <div className="ie-chips">
          <Chip isChosen={!locked} onClick={() => choose({ aspect: 'free' })}>
            {t('imageEditor.aspect.free')}
          </Chip>
          {shapes.map((shape) => (
            <Chip key={shape.label} isChosen={shape === locked} onClick={() => lock(shape.ratio)}>
              {shape.label}
            </Chip>
          ))}
        </div>
      </PanelSection>
      <PanelSection title={t('imageEditor.size')} value={t('imageEditor.pixels', { ...output })}>
        <div className="ie-size">
          {side('width')}
          <IconButton
            label={t('imageEditor.keepProportions')}
            aria-pressed={isLinked}
            onClick={() => setIsLinked(!isLinked)}
          >
            <Link size={16} aria-hidden="true" />
          </IconButton>
          {side('height')}
        </div>
      </PanelSection>
    </>
  );
}

/** Shows what is being typed, also while that is no size yet. */
function SideField(props: { label: string; pixels: number; onPixels(pixels: number): void }): ReactNode {
  // Null means that the real size is shown. An emptied field holds an empty text, which isn't
  // null, so it stays empty and doesn't jump back to the number.
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <label>
      {props.label}
      <input
        className="ds-field"
        type="number"
        min={1}
        max={MOST_SIDE_PX}
        value={typed ?? props.pixels}
        onChange={({ target }) => {
          // The text is kept whatever it is, but only a number from 1 up goes on. An empty field
          // gives NaN, which fails the comparison, so the recipe keeps its last size. Leaving the
          // field drops the text and shows the size the recipe really gives.
          setTyped(target.value);
          if (target.valueAsNumber >= 1) props.onPixels(target.valueAsNumber);
        }}
        onBlur={() => setTyped(null)}
      />
    </label>
  );
}
