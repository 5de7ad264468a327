// The media editor of pages, version 1: a script of its own that an editable page loads. It puts the page's media into
// boxes while the page is open, also media that is added later, and takes them out again where the page is saved.
import { changeSource, enhance, MEDIA_SEL } from './enhance.ts';
import { classifyMediaUrl } from './media-address.ts';
import { serializeClone } from './media-box.ts';

const VERSION = '1.0';

let observer: MutationObserver | undefined;

const editor = { VERSION, __booted: false, boot, enhance, classifyMediaUrl, changeSource, serializeClone };

declare global {
  interface Window {
    lxMediaEditor?: typeof editor;
  }
}

window.lxMediaEditor = editor;
if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', boot, { once: true });
else boot();

/** Later calls only look through the page again. */
function boot(): void {
  // There, the editor's own tools do its work.
  if (new URLSearchParams(location.search).get('mode') === 'edit') return;
  scan(document.body ?? document);
  if (document.body && !observer) {
    observer = new MutationObserver((changes) => {
      for (const { addedNodes } of changes)
        for (const node of addedNodes) if (node instanceof Element) take(node);
    });
    observer.observe(document.body, { childList: true, subtree: true });
  }
  editor.__booted = true;
  console.info('[lx-media-editor]', VERSION);
}

function take(added: Element): void {
  if (added.matches(MEDIA_SEL)) enhance(added);
  else scan(added);
}

function scan(root: ParentNode): void {
  for (const element of root.querySelectorAll(MEDIA_SEL)) enhance(element);
}
