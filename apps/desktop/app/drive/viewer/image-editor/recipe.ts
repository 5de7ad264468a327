// The adjustments that aren't saved yet, and the steps that change them. Turning and mirroring act on the picture as
// it is seen, and the crop stays on what it framed.
import {
  type AdjustRecipe,
  type CropRect,
  MOST_SIDE_PX,
  type PictureSize,
  SLIDER_IDS,
} from '#shared/service/image-routes.ts';
import { cropPixels, within } from './crop.ts';

export function emptyRecipe(): AdjustRecipe {
  const adjust = { brightness: 0, contrast: 0, saturation: 0, warmth: 0 };
  return { rotate: 0, flipH: false, flipV: false, crop: null, size: null, adjust, filter: 'none', texts: [] };
}

/** Whether saving it would change the picture. */
export function isDirty({ rotate, flipH, flipV, crop, size, adjust, filter, texts }: AdjustRecipe): boolean {
  const isReshaped = rotate !== 0 || flipH || flipV || crop !== null || size !== null;
  const isColoured = filter !== 'none' || SLIDER_IDS.some((slider) => adjust[slider] !== 0);
  return isReshaped || isColoured || texts.some(({ text }) => text.trim());
}

export function orientedSize({ width, height }: PictureSize, rotate: number): PictureSize {
  return rotate % 180 === 0 ? { width, height } : { width: height, height: width };
}

/** The pixels of the picture that the crop holds. */
export function croppedSize(natural: PictureSize, { rotate, crop }: AdjustRecipe): PictureSize {
  const oriented = orientedSize(natural, rotate);
  const { width, height } = cropPixels(oriented.width, oriented.height, crop);
  return { width, height };
}

export function outputSize(natural: PictureSize, recipe: AdjustRecipe): PictureSize {
  return recipe.size ?? croppedSize(natural, recipe);
}

/** A size that was set for another crop would stretch this one. */
export function withCrop(recipe: AdjustRecipe, crop: CropRect): AdjustRecipe {
  const isWhole = Math.min(crop.w, crop.h) > 0.9999;
  return { ...recipe, crop: isWhole ? null : crop, size: null };
}

/** `isLinked`: the other side follows, in the crop's own proportions. */
export function withSide(
  recipe: AdjustRecipe,
  natural: PictureSize,
  side: keyof PictureSize,
  pixels: number,
  isLinked: boolean,
): AdjustRecipe {
  const own = croppedSize(natural, recipe);
  const whole = (length: number): number => within(Math.round(length), 1, MOST_SIDE_PX);
  const scale = Math.min(pixels / own[side], MOST_SIDE_PX / Math.max(own.width, own.height));
  const size = isLinked
    ? { width: whole(own.width * scale), height: whole(own.height * scale) }
    : { ...outputSize(natural, recipe), [side]: whole(pixels) };
  return { ...recipe, size: size.width === own.width && size.height === own.height ? null : size };
}

export function turned(recipe: AdjustRecipe, degrees: 90 | -90): AdjustRecipe {
  const { rotate, flipH, flipV, crop, size } = recipe;
  return {
    ...recipe,
    rotate: (rotate + degrees + 360) % 360,
    // The mirror comes after the turn, so its axis turns along.
    flipH: flipV,
    flipV: flipH,
    crop: crop && {
      x: degrees > 0 ? 1 - crop.y - crop.h : crop.y,
      y: degrees > 0 ? crop.x : 1 - crop.x - crop.w,
      w: crop.h,
      h: crop.w,
    },
    size: size && orientedSize(size, degrees),
  };
}

export function flipped(recipe: AdjustRecipe, flip: 'flipH' | 'flipV'): AdjustRecipe {
  const { crop } = recipe;
  const mirrored = crop && (flip === 'flipH' ? { x: 1 - crop.x - crop.w } : { y: 1 - crop.y - crop.h });
  return { ...recipe, [flip]: !recipe[flip], crop: crop && { ...crop, ...mirrored } };
}

export function withLabel(
  recipe: AdjustRecipe,
  id: string,
  change: Partial<AdjustRecipe['texts'][number]>,
): AdjustRecipe {
  return { ...recipe, texts: recipe.texts.map((label) => (label.id === id ? { ...label, ...change } : label)) };
}
