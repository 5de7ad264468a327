// A picture with a recipe's geometry and colours. The turned and cropped pixels are kept, so a slider costs one pass
// over what is on the screen, however large the picture is.
import { type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { AdjustRecipe, PictureSize } from '#shared/service/image-routes.ts';
import { applyColorMatrix, colorMatrixFor } from '../color-matrix.ts';
import { type Bitmap, type DecodedPicture, decodeBitmap } from '../decode-picture.ts';
import { canvasSize, drawGeometry, readableContext } from '../draw-picture.ts';
import { croppedSize } from '../recipe.ts';

export interface PictureCanvasProps {
  picture: DecodedPicture;
  recipe: AdjustRecipe;
  /** The size at which it is shown. */
  box: PictureSize;
  label: string;
}

export function PictureCanvas({ picture, recipe, box, label }: PictureCanvasProps): ReactNode {
  const canvas = useRef<HTMLCanvasElement>(null);
  const { width, height } = canvasSize(box);
  const { rotate, flipH, flipV, crop, adjust, filter } = recipe;
  const source = useSharpSource(picture, width / croppedSize(picture.natural, recipe).width);

  const shaped = useMemo(() => {
    const context = readableContext({ width, height });
    if (!context) return null;
    drawGeometry(context, source, picture.natural, { rotate, flipH, flipV, crop }, { width, height });
    try {
      return { plain: context.getImageData(0, 0, width, height), coloured: new ImageData(width, height) };
    } catch {
      return { unreadable: context.canvas };
    }
  }, [source, picture, rotate, flipH, flipV, crop, width, height]);

  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context || !shaped) return;
    if (shaped.unreadable) {
      context.clearRect(0, 0, context.canvas.width, context.canvas.height);
      context.drawImage(shaped.unreadable, 0, 0);
      return;
    }
    shaped.coloured.data.set(shaped.plain.data);
    applyColorMatrix(shaped.coloured.data, colorMatrixFor(adjust, filter));
    context.putImageData(shaped.coloured, 0, 0);
  }, [shaped, adjust, filter]);

  return (
    <canvas
      ref={canvas}
      className="ie-layer ie-pixels"
      width={width}
      height={height}
      role="img"
      aria-label={label}
    />
  );
}

/** The smaller copy, until a close crop shows the picture larger than that is: then all its pixels are fetched. */
function useSharpSource(picture: DecodedPicture, scale: number): Bitmap {
  const [whole, setWhole] = useState<{ of: DecodedPicture; bitmap: Bitmap } | null>(null);
  const isTooSoft = picture.source.width < picture.natural.width * Math.min(1, scale);
  const isAtHand = whole?.of === picture;
  useEffect(() => {
    if (!isTooSoft || isAtHand) return;
    // Without them the copy stays.
    decodeBitmap(picture.bytes).then(
      (bitmap) => setWhole({ of: picture, bitmap }),
      () => {},
    );
  }, [isTooSoft, isAtHand, picture]);
  return isTooSoft && isAtHand ? whole.bitmap : picture.source;
}
