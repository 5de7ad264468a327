/** Keeps the embeds of a page in their current form. In the editor they show their preview and hold no player. */
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { whenParsed } from '../../core/hygiene/page-watch.ts';
import { provideDocuments } from '../../core/neighbours/documents.ts';
import { besideTyping } from '../../editing/session/text-session.ts';
import {
  EMBED_ATTR,
  EMBED_HEIGHT_ATTR,
  EMBED_SRC_ATTR,
  EMBED_URL_ATTR,
  EMBED_VERSION,
  EMBED_VERSION_ATTR,
  EMBED_WIDTH_ATTR,
  getSocialMediaEmbed,
  isCurrentScript,
  newEmbedScript,
  PLAY_BOX_CLASS,
  PREVIEW_CLASS,
  thumbnailFor,
  ytIdFromEmbed,
} from './embed-markup.ts';

export function installEmbedUpkeep(): void {
  provideDocuments({ hydrateEmbedsIn });
  // The elements of a page that has just opened get their ids first.
  whenParsed(() => setTimeout(migrateEmbedWrappers));
}

export function migrateEmbedWrappers(): void {
  // Nothing is touched outside the editor or in a read-only page. The query also spares a page
  // without embeds or silent sounds the work below.
  if (!__EDITOR_MODE_DETECT__ || __EDITOR_READONLY || !document.querySelector(`${WRAPPER}, ${SILENT}`)) return;
  // The filters do the work as well as the choosing: `migrate` and `giveSound` change each element
  // and answer whether they did, so `changed` holds just the elements to report.
  const changed = besideTyping(() => [
    ...[...document.querySelectorAll<HTMLElement>(WRAPPER)].filter(migrate),
    ...[...document.querySelectorAll<HTMLElement>(SILENT)].filter(giveSound),
  ]);
  // A page that is already in its current form sends nothing, so repeated passes don't count as
  // changes.
  if (changed.length) sendContentChanged('body', { machine: true, elements: changed });
}

/** For markup that was put back as text, in which scripts don't run. The caller reports the change. */
export function hydrateEmbedsIn(root: Element): void {
  const inside = [...root.querySelectorAll<HTMLElement>(WRAPPER)];
  // `querySelectorAll` finds descendants only, so a root that is a wrapper itself has to be added.
  for (const wrapper of root.matches(WRAPPER) ? [root as HTMLElement, ...inside] : inside) {
    // This may build the preview from the player's address, so it has to come before the players
    // are removed on the next line.
    if (!hasPreview(wrapper)) continue;
    // Current scripts go as well, unlike in `upgradeEmbedRuntime`: a script that came in as text
    // looks right but never ran.
    for (const part of childrenOf(wrapper, 'iframe, script')) part.remove();
    setMissing(wrapper, EMBED_WIDTH_ATTR, '560');
    setMissing(wrapper, EMBED_HEIGHT_ATTR, '315');
    wrapper.setAttribute(EMBED_VERSION_ATTR, EMBED_VERSION);
    ensureEmbedPlayBox(wrapper);
    wrapper.append(newEmbedScript());
  }
}

/** Answers whether it added one. */
export function ensureEmbedThumbnail(wrapper: Element, preview: Element, playBox: Element): boolean {
  // The platform's name is compared without regard to case. A preview that has a picture keeps it,
  // so a second call adds none.
  if (wrapper.getAttribute(EMBED_ATTR)?.toLowerCase() !== 'youtube' || hasThumbnail(preview)) return false;
  const id = ytIdFromEmbed(wrapper);
  if (!id) return false;
  // The picture goes beside the play box, not into it, because `hasThumbnail` doesn't count
  // pictures inside the box.
  playBox.before(thumbnailFor(id));
  return true;
}

/** Answers whether the preview is another one now. */
export function ensureEmbedPlayBox(wrapper: Element): boolean {
  const preview = childrenOf(wrapper, `.${PREVIEW_CLASS}`)[0];
  if (!preview) return false;
  let playBox = childrenOf(preview, `.${PLAY_BOX_CLASS}`)[0];
  let hasChanged = false;
  if (!playBox) {
    playBox = document.createElement('div');
    playBox.className = PLAY_BOX_CLASS;
    // The box takes over all that the preview held, such as a bare "Play". It is filled before it
    // is put into the preview; the other way round it would be among the nodes it is asked to take
    // in.
    playBox.append(...preview.childNodes);
    preview.append(playBox);
    hasChanged = true;
  }
  if (ensureEmbedThumbnail(wrapper, preview, playBox)) hasChanged = true;
  if (hasThumbnail(preview)) {
    // A missing background counts as a change. The padding, the corners and the layout below are
    // filled in without being counted.
    if (setMissingStyle(playBox, 'background', 'rgba(0, 0, 0, 0.45)')) hasChanged = true;
    setMissingStyle(playBox, 'padding', '20px');
    setMissingStyle(playBox, 'border-radius', '12px');
  }
  // The z-index lifts the box above the picture, which is positioned absolutely. Values that the
  // box already has inline are kept.
  const layout = {
    position: 'relative',
    'z-index': '1',
    display: 'flex',
    'flex-direction': 'column',
    'align-items': 'center',
    'justify-content': 'center',
  };
  for (const [name, value] of Object.entries(layout)) setMissingStyle(playBox, name, value);
  // `showPreview` stands first so that it runs even when `hasChanged` is already true. The empty
  // string also covers a preview with no inline display.
  return showPreview(preview, ['none', '']) || hasChanged;
}

/** For a wrapper of the current version. Answers whether anything changed. */
export function upgradeEmbedRuntime(wrapper: Element): boolean {
  const scripts = childrenOf(wrapper, 'script');
  const stale = scripts.filter((script) => !isCurrentScript(script));
  // True when at least one script is current: one stale of two gives 1 < 2. With no scripts it is
  // 0 < 0, so a new one is appended below.
  const isCurrent = stale.length < scripts.length;
  const players = childrenOf(wrapper, 'iframe');
  for (const part of [...players, ...stale]) part.remove();
  const preview = childrenOf(wrapper, `.${PREVIEW_CLASS}`)[0];
  const wasHidden = preview !== undefined && showPreview(preview, ['none']);
  if (!isCurrent) wrapper.append(newEmbedScript());
  return wasHidden || !isCurrent || players.length + stale.length > 0;
}

const WRAPPER = `[${EMBED_ATTR}]`;
/** An older sound that only names its file. */
const SILENT = '[data-veskarune-audio][data-audio-src]:not([data-audio-src=""], :has(audio))';

/**
 * The new `audio` takes the box out of `SILENT`, so a later pass doesn't find it again.
 */
function giveSound(box: HTMLElement): boolean {
  const audio = document.createElement('audio');
  audio.setAttribute('controls', '');
  audio.setAttribute('src', box.getAttribute('data-audio-src')!);
  box.append(audio);
  return true;
}

/** Answers whether the wrapper was not in its current form. */
function migrate(wrapper: HTMLElement): boolean {
  if (!hasPreview(wrapper)) return false;
  // Runs for wrappers of either version. Its answer is kept because the branch for the current
  // version has to include it.
  const hasNewPreview = ensureEmbedPlayBox(wrapper);
  // `upgradeEmbedRuntime` stands before the `||` so that it runs even if the preview has already
  // changed.
  if (wrapper.getAttribute(EMBED_VERSION_ATTR) === EMBED_VERSION)
    return upgradeEmbedRuntime(wrapper) || hasNewPreview;
  for (const part of childrenOf(wrapper, 'iframe, script')) part.remove();
  // "640px" gives 640. Without a max-width the result is NaN, which is not above 0, so 560 is
  // written.
  const widest = Number.parseInt(wrapper.style.maxWidth.replace('px', ''), 10);
  setMissing(wrapper, EMBED_WIDTH_ATTR, String(widest > 0 ? widest : 560));
  setMissing(wrapper, EMBED_HEIGHT_ATTR, '315');
  // From here on the wrapper takes the branch for the current version, which leaves it alone
  // unless something is out of place.
  wrapper.setAttribute(EMBED_VERSION_ATTR, EMBED_VERSION);
  wrapper.append(newEmbedScript());
  return true;
}

/**
 * Older ones hold their player alone: they get a preview, which plays the same. False where no preview could: there the
 * player has to stay.
 */
function hasPreview(wrapper: HTMLElement): boolean {
  if (childrenOf(wrapper, `.${PREVIEW_CLASS}`).length) return true;
  const player = childrenOf(wrapper, 'iframe')[0]?.getAttribute('src');
  const named = [EMBED_SRC_ATTR, EMBED_URL_ATTR].map((name) => wrapper.getAttribute(name));
  // The wrapper's own addresses come first and the player's last; the first that names a known
  // video wins. With "about:blank" in the attribute, the iframe's address decides.
  const markup = [...named, player].map((address) => getSocialMediaEmbed(address ?? '')).find(Boolean);
  // With no player in the wrapper there is nothing to lose, so the answer is true even though no
  // preview was made.
  if (!markup) return childrenOf(wrapper, 'iframe').length === 0;
  const template = document.createElement('template');
  template.innerHTML = markup;
  const made = template.content.firstElementChild as HTMLElement;
  // Moves the preview out of `made`, which stays behind as the source of the attributes and styles
  // below.
  wrapper.prepend(made.firstElementChild!);
  // An address that already names a playable video is kept as written; one such as "about:blank"
  // would leave the script with nothing to play.
  if (!getSocialMediaEmbed(named[0] ?? ''))
    wrapper.setAttribute(EMBED_SRC_ATTR, made.getAttribute(EMBED_SRC_ATTR)!);
  setMissing(wrapper, EMBED_URL_ATTR, made.getAttribute(EMBED_URL_ATTR)!);
  // An empty value still matches `WRAPPER`, so it is treated as missing here, whereas `setMissing`
  // would keep it.
  if (!wrapper.getAttribute(EMBED_ATTR)) wrapper.setAttribute(EMBED_ATTR, made.getAttribute(EMBED_ATTR)!);
  // An older wrapper may have had its size from the iframe. These styles give the preview a box to
  // fill and the player one to be positioned in.
  for (const name of ['position', 'width', 'max-width', 'aspect-ratio'])
    setMissingStyle(wrapper, name, made.style.getPropertyValue(name));
  return true;
}

function hasThumbnail(preview: Element): boolean {
  return preview.querySelector(`:scope > img, :scope > div:not(.${PLAY_BOX_CLASS}) img`) !== null;
}

/**
 * `hidden` lists the inline display values that are to be replaced; the empty string stands for
 * none being set.
 */
function showPreview(preview: HTMLElement, hidden: string[]): boolean {
  if (!hidden.includes(preview.style.display)) return false;
  preview.style.display = 'flex';
  return true;
}

/**
 * Direct children only, so the parts of an embed nested deeper are left alone. The result is a
 * fixed array, which lets callers remove elements while they go through it.
 */
function childrenOf(el: Element, selector: string): HTMLElement[] {
  return ([...el.children] as HTMLElement[]).filter((child) => child.matches(selector));
}

/**
 * An attribute that is present but empty counts as set and stays.
 */
function setMissing(el: Element, name: string, value: string): void {
  if (!el.hasAttribute(name)) el.setAttribute(name, value);
}

function setMissingStyle({ style }: HTMLElement, name: string, value: string): boolean {
  if (style.getPropertyValue(name)) return false;
  style.setProperty(name, value);
  return true;
}
