/**
 * A player of a video platform, as it stands in a page: its addresses and size, a preview, and a small script that puts the
 * player in the preview's place once a reader presses it.
 *
 *   <div data-veskarune-embed="youtube" data-embed-src="https://…/embed/ID" data-original-url="https://…/watch?v=ID" …>
 *     <div class="veskarune-embed-preview">
 *       <div><img …></div>
 *       <div class="veskarune-embed-preview-center">…</div>
 *     </div>
 *     <script>…</script>
 *   </div>
 */
import { EMBED_RUNTIME_ATTR } from '#shared/page/editor-marks.ts';
import { tastefulImagePlaceholderSvg } from '#shared/page/hygiene/media-markers.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';

/**
 * Its presence makes an element an embed wrapper, and its value names the platform in lower case,
 * as `platformVideo` gives it.
 */
export const EMBED_ATTR = 'data-veskarune-embed';
export const EMBED_SRC_ATTR = 'data-embed-src';
export const EMBED_URL_ATTR = 'data-original-url';
export const EMBED_WIDTH_ATTR = 'data-veskarune-embed-width';
export const EMBED_HEIGHT_ATTR = 'data-veskarune-embed-height';
export const EMBED_VERSION_ATTR = 'data-veskarune-embed-version';
/**
 * `migrate` compares this text with the wrapper's own. A wrapper with another value, or with none,
 * has its players and scripts replaced and then takes this value, so raising it sends older embeds
 * through that path once.
 */
export const EMBED_VERSION = '2';
/**
 * Saved pages carry this class, and the script below looks its preview up by it. Under another
 * name, the previews that already stand in pages would no longer be found.
 */
export const PREVIEW_CLASS = 'veskarune-embed-preview';
export const PLAY_BOX_CLASS = 'veskarune-embed-preview-center';

/** The markup of a new embed; null for an address that is no video of a known platform. */
export function getSocialMediaEmbed(address: string): string | null {
  // The address is only ever read here. The player's address is built anew from the id found in
  // it, while the trimmed original is kept beside it in `data-original-url`.
  const video = platformVideo(address);
  if (!video) return null;
  const { platform, player, name } = video;
  const attributes = {
    [EMBED_ATTR]: platform,
    [EMBED_SRC_ATTR]: player,
    [EMBED_URL_ATTR]: address.trim(),
    [EMBED_WIDTH_ATTR]: '560',
    [EMBED_HEIGHT_ATTR]: '315',
    [EMBED_VERSION_ATTR]: EMBED_VERSION,
    contenteditable: 'false',
    style: 'position:relative;width:100%;max-width:560px;aspect-ratio:16/9;border-radius:12px;overflow:hidden',
  };
  // The address comes from outside and may hold quotes or ampersands, which would otherwise end
  // the attribute early or change its value.
  const written = Object.entries(attributes).map(([key, value]) => ` ${key}="${escapeHtml(value)}"`);
  // No script is part of this text, since one parsed from a string would not run. `newEmbedScript`
  // makes it as an element. `name` needs no escaping because it is one of two fixed words.
  return (
    `<div${written.join('')}><div class="${PREVIEW_CLASS}" style="${PREVIEW_STYLE}">` +
    `<div class="${PLAY_BOX_CLASS}"><svg width="56" height="56" viewBox="0 0 56 56" aria-hidden="true">` +
    '<circle cx="28" cy="28" r="28" fill="#fff" fill-opacity=".92"/><path d="M23 18l16 10-16 10z" fill="#15191a"/></svg>' +
    `<span style="margin-top:10px">${name}</span></div></div></div>`
  );
}

export function ytIdFromEmbed(wrapper: Element): string | null {
  const player = wrapper.getAttribute(EMBED_SRC_ATTR) ?? '';
  const page = wrapper.getAttribute(EMBED_URL_ATTR) ?? '';
  const found =
    /\/embed\/([\w-]{6,})/.exec(player) ??
    /[?&]v=([\w-]{6,})/.exec(page) ??
    /youtu\.be\/([\w-]{6,})/.exec(page);
  return found?.[1] ?? null;
}

/** The picture that the platform shows for a video. */
export function thumbnailFor(id: string): HTMLElement {
  const block = document.createElement('div');
  // Fills the preview, which is positioned itself. The play box lies above it through its own
  // z-index.
  block.style.cssText = 'position:absolute;inset:0';
  const picture = document.createElement('img');
  picture.src = `https://img.youtube.com/vi/${id}/hqdefault.jpg`;
  picture.alt = 'YouTube video';
  picture.style.cssText = 'width:100%;height:100%;object-fit:cover;border-radius:8px';
  picture.setAttribute('onerror', `this.onerror=null;this.src='${STAND_IN}'`);
  block.append(picture);
  return block;
}

/** Runs when it is put into a page, so it is made anew wherever markup was put back as text. */
export function newEmbedScript(): HTMLScriptElement {
  // A script that is created as an element runs on insertion, and `document.currentScript` then
  // leads it to its wrapper. It therefore has to be appended as a direct child of that wrapper.
  const script = document.createElement('script');
  script.textContent = EMBED_SCRIPT_BODY;
  return script;
}

/**
 * The variable name in the script's text is the mark of the present form. If `EMBED_SCRIPT_BODY`
 * lost that word, `upgradeEmbedRuntime` would replace the script and report a change on each pass.
 */
export function isCurrentScript(script: Element): boolean {
  return script.textContent.includes('isEditor');
}

/** It stands in saved pages and must do without anything else. It plays the known platforms only. */
export const EMBED_SCRIPT_BODY = `(function () {
  var isEditor = /[?&]mode=edit(?:&|$)/.test(location.search);
  var embed = document.currentScript && document.currentScript.parentElement;
  var preview = embed && embed.querySelector('.${PREVIEW_CLASS}');
  if (isEditor || !preview) return;
  var player;
  try { player = new URL(embed.getAttribute('${EMBED_SRC_ATTR}')); } catch (e) { return; }
  var hosts = ['youtube.com', 'youtu.be', 'm.youtube.com', 'youtube-nocookie.com', 'vimeo.com', 'player.vimeo.com'];
  if (player.protocol !== 'https:' || hosts.indexOf(player.hostname.replace(/^www\\./, '')) < 0) return;
  preview.tabIndex = 0;
  preview.setAttribute('role', 'button');
  preview.style.cursor = 'pointer';
  function play(event) {
    if (event.type === 'keydown' && event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    player.searchParams.set('autoplay', '1');
    var frame = document.createElement('iframe');
    frame.setAttribute('${EMBED_RUNTIME_ATTR}', '');
    frame.src = player.href;
    frame.title = preview.textContent.trim() || 'Video';
    frame.allow = 'autoplay; encrypted-media; fullscreen; picture-in-picture';
    frame.allowFullscreen = true;
    frame.referrerPolicy = 'strict-origin-when-cross-origin';
    frame.style.cssText = 'position:absolute;inset:0;width:100%;height:100%;border:0';
    preview.style.display = 'none';
    embed.appendChild(frame);
    frame.focus();
  }
  preview.addEventListener('click', play);
  preview.addEventListener('keydown', play);
})();`;

/**
 * `position:relative` anchors the picture, and `display:flex` is the value that `showPreview` puts
 * back on a hidden preview.
 */
const PREVIEW_STYLE =
  'position:relative;display:flex;align-items:center;justify-content:center;width:100%;height:100%;min-height:180px;' +
  'background:#15191a;color:#fff;font:500 15px/1.4 system-ui,sans-serif;text-align:center';
/**
 * The text stands between single quotes inside the `onerror` handler, where a bare quote would end
 * the string.
 */
const STAND_IN = tastefulImagePlaceholderSvg('YouTube video').replace(/'/g, '%27');

function platformVideo(address: string): { platform: string; player: string; name: string } | null {
  // `new URL` throws on text that is no address. An empty string ends here too, which lets
  // `hasPreview` pass one for a missing attribute.
  if (!URL.canParse(address.trim())) return null;
  const { protocol, hostname, pathname, searchParams } = new URL(address.trim());
  const host = hostname.replace(/^www\./, '');
  if (!/^https?:$/.test(protocol)) return null;
  if (host === 'vimeo.com' || host === 'player.vimeo.com') {
    // "/76979871/ab12" gives the id 76979871 and the key ab12, and the player's address ends in
    // "76979871?h=ab12". Without a match `id` stays undefined and the answer is null.
    const [, id, key] = /^\/(?:video\/)?(\d+)(?:\/(\w+))?/.exec(pathname) ?? [];
    // A key in the path goes before one in the query. The test on the next line drops a key with
    // anything but word characters, and the video is then named without it.
    const hash = key ?? searchParams.get('h');
    const query = hash && /^\w+$/.test(hash) ? `?h=${hash}` : '';
    return id
      ? { platform: 'vimeo', player: `https://player.vimeo.com/video/${id}${query}`, name: 'Vimeo' }
      : null;
  }
  const isShort = host === 'youtu.be';
  if (!isShort && !/^(?:m\.)?youtube\.com$|^youtube-nocookie\.com$/.test(host)) return null;
  // "/shorts/dQw4w9WgXcQ" gives its second part. "/watch" gives undefined, so the `v` parameter is
  // read on the next line; "/feed" has neither and ends in null.
  const inPath = isShort ? pathname.slice(1) : /^\/(?:embed|shorts|live|v)\/([^/]+)/.exec(pathname)?.[1];
  // Only the leading run of word characters and hyphens is taken, at least six long, so whatever
  // follows the id in the path is dropped.
  const id = /^[\w-]{6,}/.exec(inPath ?? searchParams.get('v') ?? '')?.[0];
  return id
    ? { platform: 'youtube', player: `https://www.youtube-nocookie.com/embed/${id}`, name: 'YouTube' }
    : null;
}
