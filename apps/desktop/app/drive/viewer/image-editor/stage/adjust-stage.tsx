// The preview of the adjustments. While cropping it shows the whole picture under the frame; otherwise what the crop
// keeps, with the labels on a layer of their own, where they can be moved.
import { type ReactNode, useLayoutEffect, useMemo, useRef } from 'react';
import type { AdjustRecipe, PictureSize } from '#shared/service/image-routes.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { WHOLE_PICTURE, within } from '../crop.ts';
import type { DecodedPicture } from '../decode-picture.ts';
import { canvasSize, readableContext } from '../draw-picture.ts';
import { orientedSize, outputSize, withCrop, withLabel } from '../recipe.ts';
import type { Point } from '../spot-shape.ts';
import { drawTextLayers, labelBox } from '../text-labels.ts';
import type { Choices } from '../use-studio.ts';
import { CropFrame } from './crop-frame.tsx';
import { useDragging } from './dragging.ts';
import { PictureCanvas } from './picture-canvas.tsx';

/**
 * Shows the picture at the size of `box`, with either the crop frame or the text labels over it.
 * The recipe comes in as a prop and is never changed in place: a drag on the frame or a label
 * builds a new recipe and hands it to `onRecipe`, and what comes back down is drawn. Pointer ways
 * and positions are fractions of `box`, so `box` must have the proportions of what is shown.
 */
export interface AdjustStageProps extends Pick<Choices, 'recipe' | 'tool' | 'aspect' | 'labelId'> {
  picture: DecodedPicture;
  name: string;
  box: PictureSize;
  onRecipe(recipe: AdjustRecipe): void;
  onChooseLabel(id: string): void;
}

export function AdjustStage(props: AdjustStageProps): ReactNode {
  const { picture, name, recipe, tool, aspect, box, onRecipe } = props;
  const isCropping = tool === 'crop';
  // Takes the turn into account but not the crop, since the frame lies on the whole turned
  // picture. If a quarter turn makes 4000 by 3000 into 3000 by 4000, `pictureAspect` is 0.75.
  const oriented = orientedSize(picture.natural, recipe.rotate);
  // The copy with `crop: null` affects the preview only; `withCrop` still works on the real
  // recipe. A new copy on each render is cheap, because `PictureCanvas` compares the recipe's
  // fields and not the object.
  return (
    <>
      <PictureCanvas
        picture={picture}
        recipe={isCropping ? { ...recipe, crop: null } : recipe}
        box={box}
        label={name}
      />
      {isCropping ? (
        <CropFrame
          crop={recipe.crop ?? WHOLE_PICTURE}
          options={{
            aspect: aspect === 'free' ? null : aspect,
            pictureAspect: oriented.width / oriented.height,
          }}
          box={box}
          onCrop={(crop) => onRecipe(withCrop(recipe, crop))}
        />
      ) : (
        <Labels {...props} />
      )}
    </>
  );
}

function Labels({ picture, recipe, labelId, box, onRecipe, onChooseLabel }: AdjustStageProps): ReactNode {
  const { t } = useTranslation();
  const canvas = useRef<HTMLCanvasElement>(null);
  // A context of one pixel, used for measuring labels and never shown. It is kept so that a render
  // during a drag doesn't make another.
  const ruler = useMemo(() => readableContext({ width: 1, height: 1 }), []);
  // Shared by all labels, so only one can be dragged at a time.
  const dragging = useDragging<Point>(box);
  const { width, height } = canvasSize(box);
  // Drawing the text needs this width too, so a crop that changes it repaints the labels even if
  // the preview keeps its size.
  const outputWidth = outputSize(picture.natural, recipe).width;
  const { texts } = recipe;

  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    // The layer is transparent, so without this a moved label would leave its old text behind.
    context.clearRect(0, 0, width, height);
    drawTextLayers(context, texts, width, height, outputWidth);
  }, [texts, width, height, outputWidth]);

  // The canvas shows the text; the buttons over it only take hold of it. Each drag counts from
  // where the label was when pressed, so the ways don't add up, and the result stays between 0 and
  // 1: from 0.9, a way of 0.2 ends at 1.
  return (
    <div className="ie-layer ie-labels">
      <canvas ref={canvas} className="ie-layer" width={width} height={height} />
      {texts.map((label) => (
        <button
          key={label.id}
          type="button"
          className="ie-label"
          aria-label={t('imageEditor.moveLabel', { text: label.text })}
          aria-pressed={label.id === labelId}
          style={{
            left: `${label.x * 100}%`,
            top: `${label.y * 100}%`,
            ...(ruler && labelBox(ruler, label, box.width)),
          }}
          onPointerDownCapture={() => onChooseLabel(label.id)}
          onClick={() => onChooseLabel(label.id)}
          {...dragging([label.x, label.y], ([x, y], dx, dy) =>
            onRecipe(withLabel(recipe, label.id, { x: within(x + dx, 0, 1), y: within(y + dy, 0, 1) })),
          )}
        />
      ))}
    </div>
  );
}
