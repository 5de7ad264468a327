import { beforeEach, expect, test, vi } from 'vitest';
import type { ContextMenuContext, SingleContextMenu } from '#shared/frame/element-selection.ts';
import { createMenuActions, type MenuDoors } from './menu-actions.ts';

const send = vi.fn();
const closeMenu = vi.fn();
let doors: Required<MenuDoors>;
let lockedBy: string | null;
let selected: string | null;

beforeEach(() => {
  vi.clearAllMocks();
  lockedBy = null;
  selected = 'some';
  doors = {
    onSelectedElements: vi.fn(),
    onMultiSelectExited: vi.fn(),
    onOpenMediaGallery: vi.fn(),
    onImageRegen: vi.fn(),
    onOpenGalleryConfig: vi.fn(),
    onPinAIContext: vi.fn(),
    onAIPromptRun: vi.fn(),
  };
});

const actionsFor = (menu: ContextMenuContext) =>
  createMenuActions({
    send,
    closeMenu,
    menu: () => menu,
    doors: () => doors,
    fileLockHolder: () => lockedBy,
    selectedWords: () => selected,
  });

function one(tagName: string, attributes: Record<string, string> = {}): SingleContextMenu {
  return {
    tagName,
    attributes,
    cssSelector: `main > ${tagName}`,
    outerHTML: `<${tagName}></${tagName}>`,
    textContent: 'words',
    pageTitle: 'Plan',
  } as SingleContextMenu;
}

const several: ContextMenuContext = {
  multi: true,
  count: 2,
  groupable: false,
  elements: [one('h2'), { ...one('section'), outerHTML: '' }],
  pageTitle: 'Plan',
  mouseX: 0,
  mouseY: 0,
};

test('the clipboard is that of one element or of all selected ones', () => {
  for (const action of ['copy', 'cut', 'paste', 'delete'] as const) {
    actionsFor(one('p')).onClipboardAction(action);
    actionsFor(several).onClipboardAction(action);
  }
  expect(send.mock.calls.map(([, { command, value }]) => [command, value])).toEqual([
    ['copyElement', 'main > p'],
    ['copyMulti', undefined],
    ['cutElement', 'main > p'],
    ['cutMulti', undefined],
    ['pasteElement', 'main > p'],
    ['pasteElement', undefined],
    ['deleteSingleElement', 'main > p'],
    ['deleteMulti', undefined],
  ]);
});

test('selected words are deleted without their paragraph', () => {
  actionsFor(one('p')).onClipboardAction('delete', { text: 'some' });
  expect(send.mock.calls).toEqual([['toolbar:action', { command: 'delete' }]]);
});

test.each([
  ['the clipboard has them', true, 'some', 1],
  ['the clipboard refuses them', false, 'some', 0],
  ['something else is selected by then', true, 'other', 0],
])('selected words are cut once: %s', async (_, isTaken, now, deletions) => {
  vi.stubGlobal('ClipboardItem', class {});
  const write = vi.fn(async () => {
    selected = now;
    if (!isTaken) throw new DOMException('', 'NotAllowedError');
  });
  vi.stubGlobal('navigator', { clipboard: { write } });
  actionsFor(one('p')).onClipboardAction('cut', { text: 'some' });
  await vi.waitFor(() => expect(write).toHaveBeenCalled());
  await new Promise((resolve) => setTimeout(resolve));
  expect(send).toHaveBeenCalledTimes(deletions);
  vi.unstubAllGlobals();
});

test('closing the menu over several elements ends their selection, unless it is kept', () => {
  const actions = actionsFor(several);
  actions.onClose({ keepSelection: true });
  expect(send).not.toHaveBeenCalled();
  actions.onClose();
  expect(send).toHaveBeenCalledWith('multi-select:exit');
  expect(doors.onSelectedElements).toHaveBeenCalledWith([]);
  expect(doors.onMultiSelectExited).toHaveBeenCalledOnce();
  actionsFor(one('p')).onClose();
  expect(send).toHaveBeenCalledOnce();
});

test.each([
  [one('img', { src: 'a.png' }), 'image', 'a.png'],
  [one('div', { 'data-veskarune-audio': '', 'data-original-url': 'a.mp3' }), 'audio', 'a.mp3'],
  [one('div', { 'data-embed-src': 'https://vimeo.com/1' }), 'video', 'https://vimeo.com/1'],
  [one('video'), 'video', undefined],
])('a source is replaced from the gallery of its kind', (context, type, currentSrc) => {
  actionsFor(context).onAIAction('edit-source-gallery', context);
  expect(closeMenu).toHaveBeenCalledOnce();
  expect(doors.onOpenMediaGallery).toHaveBeenCalledWith(type, {
    intent: 'edit-source',
    cssSelector: context.cssSelector,
    ...(currentSrc ? { currentSrc } : {}),
  });
});

test('a picture is drawn again by the screen that its own tool opens', () => {
  const picture = one('img', { src: 'media/harbour.png' });
  actionsFor(picture).onAIAction('image-regen', picture);
  expect(closeMenu).toHaveBeenCalledOnce();
  expect(doors.onImageRegen).toHaveBeenCalledWith({
    cssSelector: 'main > img',
    currentSrc: 'media/harbour.png',
  });
});

test('a gallery opens with the settings that it has', () => {
  const gallery = one('div', {
    'data-lumivex-gallery-folders': ' trips/2024 , ,home',
    'data-lumivex-gallery-mode': 'custom',
    'data-lumivex-gallery-auto-include': 'true',
  });
  actionsFor(gallery).onAIAction('gallery-config-open', gallery);
  expect(doors.onOpenGalleryConfig).toHaveBeenCalledWith({
    cssSelector: 'main > div',
    mode: 'custom',
    folders: ['trips/2024', 'home'],
    autoInclude: true,
    layout: 'grid',
  });
});

test('nothing is deleted from a page whose file somebody else holds', () => {
  lockedBy = 'Ana';
  actionsFor(several).onAIAction('delete-multi', several);
  expect(send).not.toHaveBeenCalled();
});

test('a request to Vyr says what it is about', () => {
  const range = { hostId: 'e1', start: 0, end: 4, text: 'word', html: '<span>word</span>' };
  const context = { ...one('p'), aiTextRange: range };
  actionsFor(context).onAIPromptRun('Shorter', context, ['m1']);
  actionsFor(several).onAIPromptRun('Tighten', several, []);
  // Over words that are selected in several paragraphs.
  const words = { ...one('p'), selectedElements: several.elements };
  actionsFor(words).onAIPromptRun('Tighten', words, []);
  const [, byElements, byWords] = vi.mocked(doors.onAIPromptRun!).mock.calls;
  expect(byWords).toEqual(byElements);
  const about = { cssSelector: 'main > p', outerHTML: '<p></p>', textContent: 'words', tagName: 'p' };
  expect(doors.onAIPromptRun).toHaveBeenNthCalledWith(1, 'Shorter', { ...about, aiTextRange: range }, ['m1']);
  expect(doors.onAIPromptRun).toHaveBeenNthCalledWith(
    2,
    'Tighten',
    {
      cssSelector: '',
      outerHTML: '',
      textContent: '',
      tagName: '',
      multi: true,
      elements: [
        { cssSelector: 'main > h2', outerHTML: '<h2></h2>', tagName: 'h2' },
        { cssSelector: 'main > section', outerHTML: '<section>', tagName: 'section' },
      ],
    },
    [],
  );
});
