// What the picture editor asks of the image service. Every position is a fraction of the picture, so one recipe
// serves the small preview and the picture at its natural size alike.

export const IMAGE_ROUTES = {
  spot: '/images/spot',
  refine: '/images/refine',
  redraw: '/images/redraw',
  adjust: '/images/adjust',
} as const;

export interface DrawRoutes {
  /** `name` is that of the file, without its ending. The address is the picture's, from the folder. */
  'POST /images/draw': {
    body: {
      folderPath: string;
      brief: string;
      name?: string;
      lang?: string;
      /** The page and the place for which it is drawn. */
      pageKey?: string;
      placement?: string;
      /** The person waits for it on the stream. */
      originalPrompt?: string;
      createSessionId?: string;
    };
    answer: { url: string };
  };
}

/** Every route answers with the drive key of the picture that it wrote. */
export interface WrittenPicture {
  key: string;
}

export type SaveAs = 'copy' | 'replace';

/** The picture is turned, then mirrored, cropped, coloured and lettered. */
export interface AdjustRecipe {
  /** Clockwise, in degrees. */
  rotate: number;
  flipH: boolean;
  flipV: boolean;
  /** Null: the whole picture. */
  crop: CropRect | null;
  /** Null: as many pixels as the crop has. */
  size: PictureSize | null;
  adjust: ColorSliders;
  filter: FilterId;
  /** Later ones lie over earlier ones. */
  texts: TextLabel[];
}

/** In fractions of the turned picture, from its top left corner. */
export interface CropRect {
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface PictureSize {
  width: number;
  height: number;
}

/** From -100 to 100; 0 changes nothing. */
export type ColorSliders = Record<(typeof SLIDER_IDS)[number], number>;
export const SLIDER_IDS = ['brightness', 'contrast', 'saturation', 'warmth'] as const;

export type FilterId = (typeof FILTER_IDS)[number];
export const FILTER_IDS = ['none', 'vivid', 'soft', 'warm', 'cool', 'mono', 'sepia'] as const;

export interface TextLabel {
  id: string;
  text: string;
  /** The label's centre, in fractions of the finished picture. */
  x: number;
  y: number;
  style: (typeof LABEL_STYLES)[number];
  color: (typeof LABEL_COLORS)[number];
  /** The height of its letters, as a fraction of the finished picture's width. */
  size: number;
}
export const LABEL_STYLES = ['pill', 'plain'] as const;
export const LABEL_COLORS = ['ink', 'blue', 'white'] as const;

/** The longest side that a picture can be given. */
export const MOST_SIDE_PX = 16_000;

/** The media type of a picture that can be written again in its own format; null for any other file. */
export function editableTypeOf(name: string): string | null {
  const format = /\.(png|jpe?g|webp)$/i.exec(name)?.[1]?.toLowerCase();
  return format ? `image/${format.replace('jpg', 'jpeg')}` : null;
}

/** The script among the static files that gives a hidden page `paintPicture`. */
export const PAINTER_SCRIPT = 'picture-painter.js';

export type PaintPicture = (job: {
  /** Where the page can fetch the picture. */
  address: string;
  type: string;
  recipe: AdjustRecipe;
}) => Promise<{ base64: string } | { refused: 'unreadable' | 'tooLarge' }>;
