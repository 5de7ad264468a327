// What several demos do in the same way: bring a file, ask for a page in the chat, look at the answers.
import type { StageResponses, StageStep } from './steps.ts';

export function uploadSteps(file: string, cap: number): StageStep[] {
  return [
    { ms: 900, cap, scene: 'files', cam: 'whole', cursor: null },
    { ms: 550, cursor: 'create' },
    { ms: 450, click: true, menu: 'create' },
    { ms: 600, cursor: 'menu-upload', hi: 'upload' },
    { ms: 300, click: true },
    { ms: 800, menu: null, hi: null, upload: 'sheet', cam: 'modal', cursor: 'up-choose' },
    { ms: 300, click: true },
    { ms: 900, upload: 'picker', cursor: 'pick-file' },
    { ms: 450, click: true, picked: true },
    { ms: 550, cursor: 'pick-open' },
    { ms: 300, click: true },
    { ms: 1000, upload: 'confirm', picked: false, cursor: 'up-go' },
    { ms: 300, click: true },
    { ms: 1100, upload: 'uploading', files: [file], cam: 'whole', cursor: null },
    { ms: 1700, upload: 'done' },
  ];
}

export function responsesSteps(cap: number, responses: StageResponses): StageStep[] {
  return [
    { ms: 700, cap, later: false, phone: false, cam: 'bar', cursor: 'responses' },
    { ms: 650, click: true, respMenu: true },
    { ms: 700, cursor: 'resp-view' },
    { ms: 450, click: true },
    { ms: 3200, scene: 'responses', respMenu: false, cam: 'whole', cursor: null, responses },
  ];
}

/** `show` names the blocks that the page begins with. One with a `cover` is looked at longer before anything happens. */
export function chatSteps(
  cap: number,
  request: string,
  show: readonly string[],
  fromFiles = false,
  cover = false,
): StageStep[] {
  const opening: StageStep[] = fromFiles
    ? [
        { ms: 450, cap, upload: null, cursor: 'rail-chat' },
        { ms: 400, click: true },
        { ms: 800, scene: 'chat', cam: 'chat', cursor: null },
      ]
    : [{ ms: 900, cap, scene: 'chat', cam: 'chat' }];
  return [
    ...opening,
    { ms: 250, type: { at: 'chat', text: request } },
    { ms: 300, cursor: 'chat-send' },
    { ms: 900, click: true, sent: 'chat' },
    { ms: 1100, chatQ: true, cursor: null },
    { ms: 700, cursor: 'chat-vyr' },
    { ms: 400, click: true },
    { ms: 300, later: true },
    { ms: cover ? 2000 : 1500, scene: 'editor', cam: 'whole', cursor: null, later: false, show },
  ];
}
