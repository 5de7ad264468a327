/** Shows in each gallery the workspace's sites: a card for each, with a small picture of the site as it is now. */
import { GALLERY_SINCE, GALLERY_WORKSPACE, readGalleryConfig } from '#shared/frame/gallery-config.ts';
import { readerWords } from '#shared/page/dom/reader-words.ts';
import { BLOCK_ROUTES } from '#shared/page/drawn-blocks.ts';
import { BLOCK_WORDS } from '#shared/page/reader-words.ts';
import type { ListedSite, SiteGallery } from '#shared/service/site-gallery.ts';
import { ask, drawBlocks, isEdited, part } from './draw-blocks.ts';
import { shownSites } from './gallery-sites.ts';

// `draw` reads the block's attributes, asks the route for the workspace's sites, and narrows the
// answer with `shownSites` before making cards. Nothing is kept between two runs: each starts from
// the attributes as they are then.
drawBlocks({
  kind: 'gallery',
  selector: '[data-lumivex-card="gallery"]',
  settings: [
    ...['mode', 'folders', 'auto-include'].map((name) => `data-lumivex-gallery-${name}`),
    ...[GALLERY_WORKSPACE, GALLERY_SINCE],
  ],
  css: `
    :host { display: block; }
    ul { display: grid; grid-template-columns: repeat(auto-fill, minmax(min(220px, 100%), 1fr)); gap: 16px; margin: 0; padding: 0; list-style: none; }
    li { min-width: 0; }
    .card { display: block; overflow: hidden; border: 1px solid color-mix(in srgb, currentColor 18%, transparent); border-radius: 12px; color: inherit; text-decoration: none; transition: border-color 120ms; }
    .card:hover { border-color: color-mix(in srgb, currentColor 50%, transparent); }
    .picture { position: relative; display: block; aspect-ratio: 16 / 10; overflow: hidden; background: #fff; }
    iframe { position: absolute; inset: 0 auto auto 0; width: 400%; height: 400%; border: 0; transform: scale(.25); transform-origin: 0 0; pointer-events: none; }
    .title { display: block; padding: 10px 14px; overflow: hidden; font-size: 15px; font-weight: 600; line-height: 1.4; text-overflow: ellipsis; white-space: nowrap; }
    .still { pointer-events: none; }
    .empty { padding: 24px 16px; border: 1px dashed color-mix(in srgb, currentColor 35%, transparent); border-radius: 12px; font-size: 15px; text-align: center; }
    .ghost { aspect-ratio: 16 / 12.5; border-radius: 12px; background: color-mix(in srgb, currentColor 8%, transparent); }
  `,
  failed: 'galleryFailed',
  // Three is fixed, since the number of sites is known only with the answer. A ghost is a little
  // taller than a picture (16 / 12.5 against 16 / 10), which leaves room for the title.
  waiting: () => part('ul', '', ...[1, 2, 3].map(() => part('li', 'ghost'))),
  async draw(block) {
    const workspace = block.getAttribute(GALLERY_WORKSPACE) ?? '';
    // Encoded so that the name stays one segment of the path: "a/b" is sent as "a%2Fb".
    const { sites } = await ask<SiteGallery>(`${BLOCK_ROUTES.gallery}/${encodeURIComponent(workspace)}`);
    const config = readGalleryConfig('', (name) => block.getAttribute(name));
    const shown = shownSites(config, block.getAttribute(GALLERY_SINCE), sites);
    // Both cases end here: a workspace without sites, and sites of which the gallery's own
    // settings leave none.
    if (shown.length === 0) {
      const { words } = await readerWords(block, BLOCK_WORDS);
      return part('p', 'empty', words.galleryEmpty);
    }
    return part('ul', isEdited() ? 'still' : '', ...shown.map((site) => part('li', '', cardOf(site))));
  },
});

/**
 * The picture is a live frame, laid out at four times the card's size and scaled to a quarter. In
 * a picture 300px wide, the site is laid out as on a page 1200px wide.
 */
function cardOf({ title, url }: ListedSite): HTMLElement {
  const picture = document.createElement('iframe');
  // Nothing of the site runs here: one with this very gallery would show itself in itself.
  picture.setAttribute('sandbox', '');
  // Nobody scrolls in a page that is only pictured.
  const loading = new URLSearchParams(location.search).has('capture') ? 'eager' : 'lazy';
  Object.assign(picture, { src: url, loading, tabIndex: -1, title: '' });
  // The title below already names the link, so a screen reader need not enter the site itself.
  picture.setAttribute('aria-hidden', 'true');
  const card = part('a', 'card', part('span', 'picture', picture), part('span', 'title', title));
  // Within a frame, a plain link would put the site into that frame in place of the page, so there
  // it opens a tab of its own.
  const isInside = window.top !== window;
  Object.assign(card, { href: url, ...(isInside && { target: '_blank', rel: 'noopener' }) });
  // `still` stops only the pointer; without this, the Tab key would still reach the link.
  if (isEdited()) (card as HTMLAnchorElement).tabIndex = -1;
  return card;
}
