// What a gallery of sites shows, as it is written in the attributes of its block: read by the page, its script and the
// shell, and written by the page alone.

export interface GalleryConfig {
  /** Finds the block in its page. */
  cssSelector: string;
  /** "all": every listed site of the workspace. "custom": the chosen folders, in their order. */
  mode: 'all' | 'custom';
  /** Their slugs. */
  folders: string[];
  /** With "custom": sites that are published later join them. */
  autoInclude: boolean;
  layout: 'grid';
}

const PREFIX = 'data-lumivex-gallery-';

/** The workspace whose sites are shown, by its slug. */
export const GALLERY_WORKSPACE = `${PREFIX}workspace`;
/** From when on sites count as published later. */
export const GALLERY_SINCE = `${PREFIX}since`;

/** `read` answers the block's attribute of a name. */
export function readGalleryConfig(
  cssSelector: string,
  read: (name: string) => string | null | undefined,
): GalleryConfig {
  return {
    cssSelector,
    mode: read(`${PREFIX}mode`) === 'custom' ? 'custom' : 'all',
    folders: (read(`${PREFIX}folders`) ?? '')
      .split(',')
      .map((folder) => folder.trim())
      .filter(Boolean)
      .map(withCommas),
    autoInclude: read(`${PREFIX}auto-include`) === 'true',
    layout: 'grid',
  };
}

/** Null takes an attribute away. */
export function galleryAttributes({ mode, folders, autoInclude }: Partial<GalleryConfig>): {
  [name: string]: string | null;
} {
  const isCustom = mode === 'custom';
  return {
    'data-lumivex-card': 'gallery',
    [`${PREFIX}mode`]: isCustom ? 'custom' : 'all',
    [`${PREFIX}folders`]: (isCustom && folders?.map(withoutCommas).join(',')) || null,
    [`${PREFIX}auto-include`]: isCustom ? String(Boolean(autoInclude)) : null,
    [`${PREFIX}layout`]: 'grid',
  };
}

/** Commas stand between the folders, so one in a name is "%2C"; a "%2C" that was there already is "%252C". */
function withoutCommas(folder: string): string {
  return folder.replace(/%(?=(?:25)*2C)/g, '%25').replaceAll(',', '%2C');
}

function withCommas(written: string): string {
  return written.replace(/%(?:25)*2C/g, (sign) => (sign === '%2C' ? ',' : `%${sign.slice(3)}`));
}
