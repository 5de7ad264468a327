/** What happens when a row of the insert menu is taken. The trigger's text is gone before anything comes in its place. */

import { pageRelativeUrl } from '#shared/page/media-references.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { __stampLinkAttrs } from '../../editing/links/link-look.ts';
import { linkAround } from '../../editing/links/new-link.ts';
import { changesAsOneStep } from '../../editing/session/text-session.ts';
import { portableSrc } from '../../editing/toolbar/picture-source.ts';
import { leaveInline } from '../placing/inline-object.ts';
import { landAsOneStep } from '../placing/one-step.ts';
import { aliasOf, type CreateRow, isBlankDrawing, rowKey, typedDescription } from './create-rows.ts';
import {
  askSpot,
  type InsertTrigger,
  type MediaItem,
  type Menu,
  type MenuRow,
  type PageItem,
  queryOf,
} from './state.ts';

export function takeRow(menu: Menu, row: MenuRow): void {
  if (row.asksFirst?.()) return;
  // What is asked is told when it is.
  if (row.pick && row.pick.kind !== 'ask') tellChosen(menu, row.pick, Math.max(0, menu.rows.indexOf(row)));
  // What the trigger was typed as stands there again when the row is taken back.
  changesAsOneStep('Insert', () => row.act());
}

/** An opening ends with one choice. */
export function tellChosen(menu: Menu, { kind, block }: NonNullable<MenuRow['pick']>, rank: number): void {
  if (menu.opening) menu.opening.ended = true;
  menu.host.report('chosen', { kind, ...(block && { block }), rank });
}

/** Closes the menu, and leaves the caret where the trigger stood. */
export function leaveForText(menu: Menu): void {
  const { trigger, openCaret } = menu;
  const goBack = wayBack(menu);
  menu.close();
  goBack();
  if (trigger) removeTrigger(trigger);
  else if (openCaret?.startContainer.isConnected) select(openCaret);
}

/** The menu's own field may have the keyboard, and a line of a free page is closed then. */
export function wayBack(menu: Menu): () => void {
  const { host, surface } = menu;
  const spot = askSpot(menu);
  const writing = host.editingHost();
  return () => {
    if (writing?.contains(document.activeElement)) return;
    if (surface !== 'label' && spot && host.editAt?.(spot)) return;
    writeAt(writing);
  };
}

/** An ordinary edit of the page. */
export function removeTrigger({ node, at, query }: InsertTrigger): void {
  if (!node.isConnected) return;
  const text = document.createRange();
  text.setStart(node, Math.min(at, node.length));
  text.setEnd(node, Math.min(at + 1 + query.length, node.length));
  if (text.collapsed) return;
  select(text);
  document.execCommand('delete');
}

export function takeCreate(menu: Menu, row: CreateRow): void {
  const { host } = menu;
  if (isBlankDrawing(row)) {
    leaveForText(menu);
    host.runDocBlock('insertDrawing');
    return;
  }
  const typed = typedDescription(queryOf(menu));
  const key = rowKey(row);
  const described = typed || menu.subs.get(key) || '';
  const description = row.phrase && typed ? `${row.phrase} ${typed}` : described || (row.phrase ?? '');
  const dataset = typed ? undefined : menu.datasets.get(key);
  leaveForText(menu);
  host.createElement(row, description, dataset);
}

export function takeMedia(menu: Menu, { mediaType, url, title }: MediaItem): void {
  const { host } = menu;
  const figure = document.createElement('figure');
  const src = portableSrc(url);
  if (mediaType === 'video' || mediaType === 'audio') {
    const player = document.createElement(mediaType);
    player.setAttribute('controls', '');
    player.setAttribute('style', 'width:100%');
    player.setAttribute('src', src);
    figure.append(player);
  } else {
    const picture = document.createElement('img');
    picture.setAttribute('src', src);
    picture.setAttribute('alt', title);
    picture.setAttribute('style', 'width:100%;height:auto;border-radius:12px;display:block');
    figure.append(picture);
  }
  leaveForText(menu);
  host.placeMedia(figure);
}

export function takePage(menu: Menu, { path, title }: PageItem): void {
  const href = hrefTo(menu.host.pagePath(), path);
  leaveForText(menu);
  landAsOneStep('Add link', () => {
    document.execCommand('insertText', false, title);
    const selection = getSelection();
    const { anchorNode: text, anchorOffset: end = 0 } = selection ?? {};
    if (!(text instanceof Text) || end < title.length) return;
    selection!.setBaseAndExtent(text, end - title.length, text, end);
    document.execCommand('createLink', false, href);
    const link = linkAround(selection!.anchorNode) ?? linkAround(selection!.focusNode);
    if (!link) return;
    __stampLinkAttrs(link, href);
    selection!.selectAllChildren(link);
    selection!.collapseToEnd();
    leaveInline(link);
  });
}

/** The way to a page from another one of its workspace. */
export function hrefTo(fromPage: string, path: string): string {
  const way = pageRelativeUrl(fromPage, path) ?? `/${path}`;
  return way
    .split('/')
    .map((part) => (part === '..' ? part : encodeURIComponent(part)))
    .join('/');
}

/** Whether Vyr could take this kind of element from several tables, and nobody has said from which. */
export function datasetsFor(menu: Menu, row: CreateRow): string[] {
  if (typedDescription(queryOf(menu)) || aliasOf(queryOf(menu))) return [];
  const named = menu.ideas.filter(({ kind }) => kind === row.kind).map(({ dataset }) => dataset);
  return [...new Set(named.filter((name) => name !== undefined))];
}

function select(range: Range): void {
  getSelection()?.setBaseAndExtent(
    range.startContainer,
    range.startOffset,
    range.endContainer,
    range.endOffset,
  );
}
