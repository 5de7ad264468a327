/** Puts pictures, films, sounds, players, buttons and codes into the page. Without an address, a dialog asks for one. */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { sanitizeAIHtml } from '../../core/ai-edits/ai-html.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { assignIdsToDescendants } from '../../core/identity/element-ids.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { TOOL_ROOT_ATTR } from '../../core/tool-kit/tool-styles.ts';
import { atMediaPlace, insertsOutOfSight } from '../../editing/caret/inserted-blocks.ts';
import { lineBehind, revealInserted } from '../../editing/caret/landing-caret.ts';
import { cellAround } from '../../editing/keys/block-joins.ts';
import { __normalizeLinkUrl } from '../../editing/links/link-address.ts';
import { __uploadMediaFile } from '../../editing/pictures/media-upload.ts';
import { DOC_TAB, isBlank } from '../../editing/session/text-hosts.ts';
import { insertBlock, placePageBlock, takeEmptyLine } from '../../editing/tables/page-block.ts';
import type { ToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { queryFormattingState } from '../../editing/toolbar/formatting-report.ts';
import { portableSrc } from '../../editing/toolbar/picture-source.ts';
import { caretBehind, changeAtCaret, putInLine } from '../writing/at-caret.ts';
import { markDocObjectInsert } from '../writing/document-objects.ts';
import { getSocialMediaEmbed } from './embed-markup.ts';
import { hydrateEmbedsIn } from './embed-upkeep.ts';
import { wordsOfAddress } from './file-words.ts';
import { mediaBesidePage } from './library.ts';
import { isMediaAddress, openEditSourceDialog } from './source-dialog.ts';

/**
 * What a media command carries once its value is read. `attr` is there even for a bare address,
 * then as an empty object, so the caption code needs no check for it.
 */
export interface MediaPayload {
  src: string;
  poster?: string;
  alt?: string;
  attr: MediaOrigin;
}

/** Where a picture was taken from. */
export interface MediaOrigin {
  sourceUrl?: string;
  publisher?: string;
  creator?: string;
  sourceLabel?: string;
}

/**
 * All five names share one handler, which tells them apart by `command`.
 */
export const MEDIA_COMMANDS: ToolbarCommands = Object.fromEntries(
  ['insertImage', 'insertVideo', 'insertAudio', 'insertButton', 'insertQrCode'].map((name) => [
    name,
    handleMediaCommand,
  ]),
);

/**
 * The read-only check comes first, so that neither an insertion nor the dialog starts on a locked
 * page. Buttons and codes are built straight from the value; pictures, films and sounds need an
 * address first.
 */
export function handleMediaCommand({ command, value = '' }: ToolbarAction): void {
  if (blockedByReadOnly()) return;
  if (command === 'insertButton') insertObject(newButton(value), command);
  else if (command === 'insertQrCode') insertObject(codeBlock(value), command);
  else {
    // `insertImage` has no entry in the table and gets its tag from the fallback.
    const tag = MEDIA_TAGS[command] ?? 'img';
    const payload = parseMediaPayload(value);
    if (payload.src) keepingField(() => insertMedia(command, tag, payload));
    else {
      openEditSourceDialog({
        tag,
        currentSrc: '',
        list: mediaBesidePage,
        upload: __uploadMediaFile,
        // The dialog gives only an address, so `attr` is empty and no source caption is made. An
        // empty answer inserts nothing.
        onSave: (src) => src && insertMedia(command, tag, { src, attr: {} }),
      });
    }
  }
}

/** What was uploaded lands late: whoever writes in a field by then, such as that of a comment, goes on there. */
function keepingField(insert: () => void): void {
  // Read before the insertion, which can move the focus into the page.
  const { activeElement } = document;
  insert();
  if (activeElement?.closest(`[${TOOL_ROOT_ATTR}]`) && activeElement.matches('textarea, input'))
    (activeElement as HTMLElement).focus({ preventScroll: true });
}

/** The value of a command is an address, or a JSON object with one. */
export function parseMediaPayload(value: string): MediaPayload {
  let given: Record<string, unknown> | null = null;
  try {
    given = JSON.parse(value);
  } catch {
    // An address.
  }
  // Covers a value that isn't JSON, such as `a.png`, and JSON without a text as `src`: `12`
  // parses, but has no `src`, and is taken as the address itself.
  if (typeof given?.src !== 'string') return { src: value, attr: {} };
  // Keeps only the named entries that are strings. A missing or wrongly typed one leaves no key
  // behind, so `alt` stays undefined and can fall back later.
  const texts = (names: string[]) =>
    Object.fromEntries(names.flatMap((name) => (typeof given[name] === 'string' ? [[name, given[name]]] : [])));
  return {
    src: given.src,
    ...texts(['poster', 'alt']),
    attr: texts(['sourceUrl', 'publisher', 'creator', 'sourceLabel']),
  };
}

/** "Source: …" below a picture that was taken from elsewhere; null when nobody is known. */
export function buildSourceFigcaption(attr: MediaOrigin): HTMLElement | null {
  const label = (attr.publisher || attr.creator || '').trim();
  const address = (attr.sourceUrl ?? '').trim();
  // Only http and https addresses become links. With another kind the name stands as plain text,
  // and without a name there is no caption.
  const link = /^https?:\/\//i.test(address) ? address : '';
  if (!label && !link) return null;
  // Only the main part of the page's language counts: `pt-BR` and `pt_BR` both give `pt`, hence
  // "Fonte". For a language outside the table the word sent along is used, then "Source".
  const language = document.documentElement.lang.split(/[-_]/)[0]!.toLowerCase();
  const word = SOURCE_WORD_BY_LANG[language] ?? (attr.sourceLabel?.trim() || 'Source');
  const name = label || (URL.canParse(link) ? new URL(link).hostname : 'source');
  const caption = document.createElement('figcaption');
  caption.contentEditable = 'true';
  caption.style.cssText = 'font-size:13px;color:#6b7280;font-family:inherit;outline:none;min-height:1em';
  caption.append(`${word}: `);
  if (!link) caption.append(name);
  else {
    const anchor = document.createElement('a');
    Object.assign(anchor, { href: link, target: '_blank', rel: 'noopener noreferrer', textContent: name });
    caption.append(anchor);
  }
  return caption;
}

const MEDIA_TAGS: Readonly<Record<string, 'img' | 'video' | 'audio'>> = {
  insertVideo: 'video',
  insertAudio: 'audio',
};

export const SOURCE_WORD_BY_LANG: Readonly<Record<string, string>> = {
  en: 'Source',
  de: 'Quelle',
  fr: 'Source',
  es: 'Fuente',
  it: 'Fonte',
  pt: 'Fonte',
  nl: 'Bron',
  pl: 'Źródło',
  sv: 'Källa',
  tr: 'Kaynak',
  ru: 'Источник',
  ja: '出典',
};

/**
 * An address that doesn't suit its tag ends here without a message. A video address with a known
 * player becomes that player's markup; any other is treated as a file.
 */
function insertMedia(command: string, tag: 'img' | 'video' | 'audio', payload: MediaPayload): void {
  if (!isMediaAddress(payload.src, tag)) return;
  const embed = tag === 'video' ? getSocialMediaEmbed(payload.src) : null;
  // The block is built inside the callback, because a placed picture gets a figure where another
  // would get a paragraph or nothing.
  atMediaPlace(command, payload.src, (isPlaced) =>
    insertObject(embed ? madeOf(embed) : mediaBlock(tag, payload, isPlaced), command),
  );
}

/** A picture is a letter of its line; what comes with a caption or is placed, and every player, stands alone. */
function mediaBlock(
  tag: 'img' | 'video' | 'audio',
  { src, poster, alt, attr }: MediaPayload,
  isPlaced: boolean,
): HTMLElement {
  const media = document.createElement(tag);
  media.src = portableSrc(src);
  // Only a missing `alt` is filled with words from the address. An empty one that was given stays
  // empty.
  if (media instanceof HTMLImageElement) media.alt = alt ?? wordsOfAddress(src);
  else {
    media.controls = true;
    media.preload = 'metadata';
  }
  if (media instanceof HTMLVideoElement && poster) media.poster = portableSrc(poster);
  media.style.maxWidth = '100%';
  if (tag === 'audio') return wrapped('div', media, 'data-veskarune-audio');
  const caption = tag === 'img' ? buildSourceFigcaption(attr) : null;
  if (caption) {
    const figure = wrapped('figure', media);
    figure.append(caption);
    return figure;
  }
  // Down here only a picture without a caption goes on: into a figure if placed, into a paragraph
  // in a document, bare on other pages. Videos leave without a wrapper.
  if (tag !== 'img') return media;
  if (isPlaced) return wrapped('figure', media);
  return document.querySelector(DOC_TAB) ? wrapped('p', media) : media;
}

function wrapped(tag: string, media: HTMLElement, mark = ''): HTMLElement {
  const block = document.createElement(tag);
  if (mark) block.setAttribute(mark, '');
  block.append(media);
  return block;
}

/** Without a target it is there for the page's own scripts. */
function newButton(target: string): HTMLElement {
  // A blank target gives an empty string, and the next line then makes a real button instead of a
  // link.
  const href = target.trim() && __normalizeLinkUrl(target.trim());
  const button = document.createElement(href ? 'a' : 'button');
  // Without this type, a button inside a form would submit it.
  if (button instanceof HTMLAnchorElement) button.href = href;
  else button.setAttribute('type', 'button');
  button.className = 'lx-button';
  button.style.cssText =
    'display:inline-block;padding:10px 20px;border:0;border-radius:8px;background:#0f766e;color:#fff;font:inherit;font-weight:600;text-decoration:none;cursor:pointer';
  button.textContent = tr('toolDialogs.button.words');
  return wrapped('p', button);
}

/** The block of a QR code, made by whoever sends it. */
function codeBlock(value: string): HTMLElement | null {
  // A value that isn't JSON throws here. One without `html` gives null, which `insertObject`
  // passes over.
  const { html, url } = JSON.parse(value) as { html?: unknown; url?: unknown };
  const block = typeof html === 'string' ? madeOf(sanitizeAIHtml(html)) : null;
  const picture = block?.querySelector('img');
  if (picture && !picture.alt && typeof url === 'string') picture.alt = url;
  return block;
}

/**
 * Parsing in a template keeps scripts and pictures idle until the element is imported into the
 * page's document. Only the first element is taken; markup without one gives null.
 */
function madeOf(html: string): HTMLElement | null {
  const template = document.createElement('template');
  template.innerHTML = html;
  const el = template.content.firstElementChild as HTMLElement | null;
  return el && document.importNode(el, true);
}

/**
 * In a document the block takes the place of an empty line, and the caret goes on below it. In a cell of a table it stands where the
 * person writes.
 */
export function insertObject(block: HTMLElement | null, command: string): void {
  if (!block) return;
  // Runs while `block` still holds its contents. In a cell that means before `placeInCell`, which
  // may take the picture or button out of its paragraph: afterwards the ids would go to an empty
  // wrapper.
  const finish = () => {
    markDocObjectInsert(block);
    hydrateEmbedsIn(block);
    assignIdsToDescendants(block);
  };
  if (docShellOn && document.querySelector(DOC_TAB)) {
    const isPlaced = changeAtCaret(command, (caret) => {
      // Kept from before the insertion, since a live range can shift when nodes are added around
      // it. Both placing the block and clearing the empty line refer to this spot.
      const { startContainer } = caret;
      const cell = cellAround(startContainer);
      if (cell) {
        finish();
        placeInCell(block, caret, cell);
        return;
      }
      placePageBlock(block, startContainer);
      finish();
      takeEmptyLine(block, startContainer);
      getSelection()!.collapse(lineBehind(block), 0);
    });
    if (isPlaced) revealInserted(block);
  } else {
    // Outside a document there is no line to go on in, so the new block is selected instead,
    // unless it was inserted out of sight.
    insertBlock(block, command, finish);
    if (!insertsOutOfSight()) selectElementForEdit(block);
  }
  queryFormattingState();
}

/** What would have a line to itself elsewhere is a part of the cell's own. */
function placeInCell(block: HTMLElement, caret: Range, cell: Element): void {
  // A blank cell holds a `br` only to keep its height. Left in, it would become a line break
  // beside the object.
  if (isBlank(cell)) for (const filler of cell.querySelectorAll('br')) filler.remove();
  // Selected text stays, and the object comes behind it.
  caret.collapse(false);
  const line = elementOf(caret.startContainer)?.closest('p, li, h1, h2, h3, h4, h5, h6, blockquote');
  // Pictures and buttons come wrapped in a paragraph; in a cell only what is inside is used. With
  // the caret behind `b`, the cell becomes `b<img>`, not `b<p><img></p>`.
  const object = block.localName === 'p' ? (block.firstElementChild as HTMLElement) : block;
  // An unwrapped object goes into the text at the caret. A block goes behind the caret's line, so
  // `<p>b</p>` stays whole with the code after it. A line that surrounds the whole table, such as
  // a list item, doesn't count.
  if (object !== block || !line || !cell.contains(line)) putInLine(caret, object);
  else line.after(object);
  // Right behind a block, there is no line to write in.
  if (object === block && !object.nextSibling) object.after(document.createElement('br'));
  caretBehind(object);
}
