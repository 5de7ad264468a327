/** The dialog in which a picture, film, sound or player is chosen: by its address, among the files beside the page, or new. */
import { h, tkButton, tkSetBusy } from '../../core/tool-kit/tool-elements.ts';
import { tkField, tkInput } from '../../core/tool-kit/tool-fields.ts';
import { openToolSheet } from '../../core/tool-kit/tool-sheet.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';
import { chooseFile } from './choose-file.ts';
import { wordsOfAddress } from './file-words.ts';
import type { MediaItem } from './library.ts';

export type MediaTag = 'img' | 'video' | 'audio' | 'iframe' | 'embed';

/**
 * What the caller supplies. The dialog itself changes nothing in the page: it hands one address to
 * onSave.
 */
export interface SourceDialog {
  tag: MediaTag;
  /** Empty for something new. */
  currentSrc: string;
  /**
   * Asked once per opening, and only for pictures, films and sounds.
   */
  list(): Promise<MediaItem[]>;
  /** Answers the new file's address. */
  upload(file: File): Promise<string>;
  /**
   * Called after the sheet was told to close. The address is an empty string when the field was
   * saved empty.
   */
  onSave(address: string): void;
  onClose?(): void;
}

/**
 * A typed address, a new upload and a click in the library all end in take, which closes the sheet
 * and reports the address. Only the typed one is checked by isMediaAddress on its way.
 */
export function openEditSourceDialog({ tag, currentSrc, list, upload, onSave, onClose }: SourceDialog): void {
  defineToolCss('edit-source', LOOK);
  const kind = tag === 'img' ? 'image' : tag;
  const takesFiles = kind === 'image' || kind === 'video' || kind === 'audio';
  // A data address can be very long, so the field starts empty for one.
  const address = tkInput({
    value: currentSrc.startsWith('data:') ? '' : currentSrc,
    dir: 'ltr',
    spellcheck: false,
    onInput: () => say(''),
  });
  const problem = h('p', 'es-problem');
  problem.setAttribute('role', 'alert');
  // Text and invalid mark change together, and an empty text clears both. Typing calls this too,
  // so a complaint goes away with the next change.
  const say = (text: string) => {
    problem.textContent = text;
    address.input.toggleAttribute('aria-invalid', text !== '');
  };
  // Refers to the sheet that is made further down, so it may run only once the dialog is open.
  const take = (chosen: string) => {
    sheet.close();
    onSave(chosen);
  };
  const save = () => {
    const typed = address.input.value.trim();
    if (!typed || isMediaAddress(typed, tag)) take(typed);
    else say(tr('toolDialogs.editSource.unsafe'));
  };
  address.input.addEventListener('keydown', (event) => {
    // While an input method is composing, Enter confirms the word and must not save the dialog.
    if (event.key !== 'Enter' || event.isComposing) return;
    event.preventDefault();
    save();
  });

  const uploadButton = tkButton({
    label: tr('toolDialogs.editSource.upload'),
    onClick: () =>
      chooseFile('edit-source-file', `${kind}/*`, async (file) => {
        say('');
        tkSetBusy(uploadButton, true, tr('toolDialogs.editSource.uploading'));
        try {
          const added = await upload(file);
          // The upload goes on when the dialog is closed. Its address is then dropped, so that a
          // late answer doesn't change the page after somebody has cancelled.
          if (sheet.el.isConnected && !sheet.el.closest('[data-lxk-leaving]')) take(added);
        } catch {
          say(tr('toolDialogs.editSource.uploadFailed'));
        }
        // Reached after success and failure alike, so the button can be used for another try.
        tkSetBusy(uploadButton, false);
      }),
  });
  uploadButton.classList.add('es-upload');
  const library = h('div', 'es-library');
  const sheet = openToolSheet({
    overlay: 'edit-source',
    title: tr(currentSrc ? 'toolDialogs.editSource.title' : `toolDialogs.editSource.${nameOf(tag)}`),
    closeLabel: tr('toolDialogs.editSource.cancel'),
    body: [
      ...(takesFiles ? [uploadButton] : []),
      tkField({
        label: tr('toolDialogs.editSource.address'),
        control: address.el,
        ...(kind === 'video' && { hint: tr('toolDialogs.editSource.videoHint') }),
      }),
      problem,
      ...(takesFiles ? [library] : []),
    ],
    foot: [
      tkButton({ label: tr('toolDialogs.editSource.cancel'), onClick: () => sheet.close() }),
      tkButton({
        kind: 'primary',
        label: tr(`toolDialogs.editSource.${currentSrc ? 'save' : 'insert'}`),
        onClick: save,
      }),
    ],
    ...(onClose && { onClose }),
  });
  // Not waited for: the sheet is usable at once and the files appear when the list arrives. A
  // failing list is handled inside, so no rejection is left over.
  if (takesFiles) void showLibrary(library, kind, list, take);
}

/** What a page may show there without running anything. */
export function isMediaAddress(address: string, tag: MediaTag): boolean {
  if (!URL.canParse(address, document.baseURI)) return false;
  // A relative address takes the protocol of the page's base address. On an https page, ../a.png
  // is therefore judged as https and passes.
  const { protocol } = new URL(address, document.baseURI);
  if (/^https?:$/.test(protocol)) return true;
  // In a frame or an embed, a data address could bring a whole document with scripts, so these two
  // tags are refused.
  return protocol === 'data:' && (tag === 'img' || tag === 'video' || tag === 'audio');
}

/**
 * Both player tags share one title text.
 */
function nameOf(tag: MediaTag): string {
  return tag === 'iframe' ? 'embed' : tag;
}

async function showLibrary(
  library: HTMLElement,
  kind: 'image' | 'video' | 'audio',
  list: () => Promise<MediaItem[]>,
  take: (address: string) => void,
): Promise<void> {
  try {
    const items = (await list()).filter(({ type, name }) => isOfKind(kind, type, name));
    // The container stays without children, so the :empty rule in LOOK hides it together with its
    // margin.
    if (!items.length) return;
    const rows = h('div', 'es-items');
    for (const { name, url } of items) {
      const button = h('button', 'es-item');
      button.type = 'button';
      button.title = name;
      if (kind === 'image') {
        const picture = h('img', 'es-thumb');
        picture.loading = 'lazy';
        // The name stands beside the thumbnail in the same button, so a description would be read
        // out twice.
        picture.alt = '';
        picture.src = url;
        button.append(picture);
      }
      // A name from which no words can be made is shown as it is.
      button.append(h('span', 'es-name', wordsOfAddress(name) || name));
      button.addEventListener('click', () => take(url));
      rows.append(button);
    }
    library.append(h('div', 'lxk-label', tr('toolDialogs.editSource.library')), rows);
  } catch {
    library.append(h('p', 'es-quiet', tr('toolDialogs.editSource.libraryFailed')));
  }
}

const EXTENSIONS = {
  image: /\.(?:png|jpe?g|gif|webp|avif|svg|bmp)$/i,
  video: /\.(?:mp4|webm|mov|m4v|ogv)$/i,
  audio: /\.(?:mp3|wav|m4a|ogg|flac|aac)$/i,
};

/**
 * Either sign is enough: a file called clip.MOV counts as a film even when its type is empty or
 * general.
 */
function isOfKind(kind: keyof typeof EXTENSIONS, type: string, name: string): boolean {
  return type.startsWith(kind) || EXTENSIONS[kind].test(name);
}

const LOOK = `
.es-upload { width: 100%; min-height: 64px; margin-bottom: 16px; border: 1px dashed var(--ds-line-strong); }
.es-problem { display: block; margin: 0; color: var(--ds-danger); font-size: 13px; }
.es-problem:empty { display: none; }
.es-quiet { display: block; margin: 0; color: var(--ds-ink-3); font-size: 13px; }
.es-library { display: block; margin-top: 16px; }
.es-library:empty { display: none; }
.es-items { display: grid; grid-template-columns: repeat(auto-fill, minmax(112px, 1fr)); gap: 8px; max-height: 236px; margin-top: 6px; padding: 2px; overflow: auto; }
.es-item { display: flex; flex-direction: column; gap: 4px; min-width: 0; padding: 6px; border: 1px solid var(--ds-line); border-radius: var(--ds-radius-s); background: none; color: inherit; font: inherit; text-align: inherit; cursor: pointer; }
.es-item:hover { background: var(--ds-hover); }
.es-thumb { display: block; width: 100%; height: 72px; object-fit: cover; border-radius: 4px; }
.es-name { display: block; overflow: hidden; font-size: 13px; line-height: 18px; text-overflow: ellipsis; white-space: nowrap; }
`;
