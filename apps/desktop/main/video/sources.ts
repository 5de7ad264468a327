// Reads the files that a film is made of: pages and pictures of the workspace, and what was attached to chats.
import { readFile } from 'node:fs/promises';
import type { VideoSource } from '#shared/motion/video/inventory.ts';
import { MOST_VIDEO_SOURCES, UPLOAD_PREFIX, type VideoSourceRef } from '#shared/motion/video/storyboard.ts';
import { NoWindow } from '../../platform/host.ts';
import { isPicture, mediaTypeOf } from '../local-api/media-types.ts';

export interface SourceFiles {
  /** These are null on any failure. */
  readText(rel: string): Promise<string | null>;
  readBytes(rel: string): Promise<Uint8Array | null>;
  /** As a hidden page asks for a part of a large file. */
  filePart(rel: string, range: string): Promise<Response | null>;
  /** One of the person's own attachments. */
  uploadFile(id: string): Promise<{ abs: string; name: string } | null>;
  /** Throws for a key that isn't one of the workspace. */
  relFromKey(key: unknown): string;
}

/** A request for a film that can't be answered; the code is for the app. */
export class VideoProblem extends Error {
  override name = 'VideoProblem';
  readonly code: string;

  constructor(code: string) {
    super(code);
    this.code = code;
  }
}

/** What has a code keeps it. */
export async function failAs<T>(code: string, work: Promise<T>): Promise<T> {
  try {
    return await work;
  } catch (error) {
    const { name, message } = error as Error;
    if (error instanceof VideoProblem || error instanceof NoWindow || name === 'AbortError') throw error;
    throw Object.assign(new VideoProblem(code), { cause: message });
  }
}

export function sourceRefs({ paths, uploads }: Record<string, unknown>): VideoSourceRef[] {
  const listed = [
    ...(Array.isArray(paths) ? paths : []).map(String),
    ...(Array.isArray(uploads) ? uploads : []).map((id) => UPLOAD_PREFIX + String(id)),
  ];
  return [...new Set(listed)].slice(0, MOST_VIDEO_SOURCES).map((path, index) => {
    const name = path.slice(path.lastIndexOf('/') + 1);
    return { id: `s${index + 1}`, path, name, kind: isPicture(name) ? 'image' : 'page' };
  });
}

export async function readVideoSources(
  refs: readonly VideoSourceRef[],
  files: SourceFiles,
): Promise<VideoSource[]> {
  const sources: VideoSource[] = [];
  for (const ref of refs)
    sources.push(
      await (ref.path.startsWith(UPLOAD_PREFIX) ? readUpload(ref, files) : readWorkspaceFile(ref, files)),
    );
  return sources;
}

export function isHiddenRel(rel: string): boolean {
  return rel.startsWith('.lumivex');
}

async function readUpload(given: VideoSourceRef, { uploadFile }: SourceFiles): Promise<VideoSource> {
  const found = await uploadFile(given.path.slice(UPLOAD_PREFIX.length));
  const bytes = found && (await readFile(found.abs).catch(() => null));
  if (!found || !bytes) throw new VideoProblem('source_gone');
  const { name } = found;
  if (!isPicture(name)) return { ref: { ...given, name, kind: pageKind(given) }, html: bytes.toString('utf8') };
  const imageUrl = `data:${mediaTypeOf(name)};base64,${bytes.toString('base64')}`;
  return { ref: { ...given, name, kind: 'image' }, imageUrl };
}

async function readWorkspaceFile(
  given: VideoSourceRef,
  { relFromKey, readText, readBytes }: SourceFiles,
): Promise<VideoSource> {
  const rel = relFromKey(given.path);
  if (!rel || isHiddenRel(rel)) throw new VideoProblem('source_gone');
  const name = rel.slice(rel.lastIndexOf('/') + 1);
  if (isPicture(name)) {
    if (!(await readBytes(rel))) throw new VideoProblem('source_gone');
    return { ref: { ...given, name, kind: 'image' }, imageUrl: encodeURIComponent(name) };
  }
  const html = await readText(rel);
  if (html === null) throw new VideoProblem('source_gone');
  return { ref: { ...given, name, kind: pageKind(given) }, html };
}

function pageKind({ kind }: VideoSourceRef): string {
  return kind && kind !== 'image' ? kind : 'page';
}
