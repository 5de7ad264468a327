// A photo behind a link: sealed as a stream of its own, under a name that any computer can keep.

import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '../../text/one-line.ts';
import type { FrameWriterOptions } from '../stream/frame-writer.ts';
import { sealFrames } from '../stream/frame-writer.ts';
import { LINK_LIMITS, linkFileKey } from './link-key.ts';

export interface LinkFile {
  name: unknown;
  type: unknown;
  /** How many files the set has that this one belongs to. */
  of?: number;
}

/** An index is sealed once: a retry sends the same bytes again. */
export function sealLinkFile(
  linkKey: Uint8Array,
  index: number,
  { name, type, of }: LinkFile,
  plain: Uint8Array,
  options: Pick<FrameWriterOptions, 'secretbox' | 'hasher'> = {},
): Uint8Array<ArrayBuffer> {
  if (plain.length > LINK_LIMITS.fileBytesMax) throw new Error('too big');
  if (of !== undefined && !(Number.isSafeInteger(of) && of >= 1 && of <= LINK_LIMITS.filesMax && of > index)) {
    throw new Error('bad set size');
  }
  const header = {
    kind: 'file' as const,
    name: cleanLinkName(name),
    type: typeof type === 'string' && type.length <= 255 ? type : '',
    ...(of === undefined ? {} : { of }),
  };
  return sealFrames(linkFileKey(linkKey, index), header, plain, options);
}

export function cleanLinkName(value: unknown): string {
  const last = withoutInvisible(value).split(/[/\\]/).at(-1) ?? '';
  const name = oneLine(last);
  if (!name || name === '.' || name === '..') return 'file';
  if (name.length <= NAME_MAX) return name;
  const dot = name.lastIndexOf('.');
  const extension = dot > 0 && name.length - dot <= 16 ? name.slice(dot) : '';
  return cutWhole(name, NAME_MAX - extension.length) + extension;
}

/** Without control characters and marks that hide or turn what is written. */
export function withoutInvisible(value: unknown): string {
  return typeof value === 'string'
    ? value.replace(/[\u0000-\u001f\u007f-\u009f\u061c\u200b\u200e\u200f\u2028-\u202e\u2060-\u2069\ufeff]/g, '')
    : '';
}

const NAME_MAX = 200;
