/**
 * A video in a page plays where it stands and is an object for the rest of the time: while it plays, nothing of the editor
 * lies over it, and once it stops it is selected again.
 */
import { watchDroppedTracks } from '#shared/page/dom/dropped-tracks.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { onElementsAdded, whenParsed } from '../../core/hygiene/page-watch.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { showSelectionOverlay } from '../../core/selection/selection-chrome.ts';
import { editingElement } from '../../editing/session/editing-state.ts';

export const VIDEO_ARMED_ATTR = 'data-lxp-video-armed';
const PLAYING_ATTR = 'data-lxp-playing';

export function installVideoMode(): void {
  whenParsed(armVideosOnPage);
}

export function armVideosOnPage(): void {
  if (!__EDITOR_MODE_DETECT__) return;
  const armIn = (root: ParentNode) => {
    for (const video of root.querySelectorAll('video')) if (!isOverlayElement(video)) armVideoObjectMode(video);
  };
  armIn(document);
  onElementsAdded((el) => {
    if (el instanceof HTMLVideoElement) armVideoObjectMode(el);
    else armIn(el);
  });
  watchDroppedTracks(document.documentElement);
}

export function armVideoObjectMode(video: HTMLVideoElement): void {
  if (video.getAttribute(VIDEO_ARMED_ATTR) !== '1') {
    video.setAttribute(VIDEO_ARMED_ATTR, '1');
    video.addEventListener('play', () => {
      setVideoObjectMode(video, true);
      if (video === selectedElement) showSelectionOverlay(video);
    });
    video.addEventListener('pause', () => stopped(video));
    video.addEventListener('ended', () => {
      // Loading it again brings its first picture back.
      if (video.poster) video.load();
      stopped(video);
    });
  }
  setVideoObjectMode(video, !video.paused && !video.ended);
}

function stopped(video: HTMLVideoElement): void {
  setVideoObjectMode(video, false);
  if (video.isConnected && !isLeft(video)) selectElementForEdit(video);
}

/** Whoever writes on while it plays, or has selected something else, stays there: the next key would be meant for the video. */
function isLeft(video: HTMLVideoElement): boolean {
  if (selectedElement) return !selectedElement.contains(video);
  if (!editingElement || document.activeElement === video) return false;
  const selection = getSelection();
  return !selection?.rangeCount || !selection.getRangeAt(0).intersectsNode(video);
}

function setVideoObjectMode(video: HTMLVideoElement, isPlaying: boolean): void {
  video.toggleAttribute(PLAYING_ATTR, isPlaying);
}
