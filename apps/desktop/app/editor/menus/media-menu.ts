// The commands for pictures, films and sounds.
import type { MenuRun } from './menu-item.ts';

/**
 * Only turnPicture has a value. It is a fixed text, so it is sent as it stands, whether or not
 * there is a caret.
 */
export const MEDIA_COMMANDS: [menu: string, name: string, run: MenuRun][] = [
  ['insert', 'picture', { act: 'insertImage' }],
  ['insert', 'video', { act: 'insertVideo' }],
  ['insert', 'sound', { act: 'insertAudio' }],
  ['insert', 'button', { act: 'insertButton' }],
  ['format', 'cropPicture', { act: 'cropImage' }],
  ['format', 'adjustPicture', { act: 'imageAdjust' }],
  ['format', 'turnPicture', { act: 'imageRotate', value: '90' }],
];
