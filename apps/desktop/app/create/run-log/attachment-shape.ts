// What the run log says of something that a person attached: never its name, and of a link only the host.
import type { FlowDetail } from '#shared/service/create-runs.ts';

export interface AttachedItem {
  /** "file", or any other word for a link. */
  kind: string;
  name?: string;
  type?: string;
  size?: number;
  url?: string;
}

const LONGEST = 80;

export function attachmentShape({ kind, name = '', type, size = 0, url = '' }: AttachedItem): FlowDetail {
  if (kind !== 'file') {
    const host = URL.canParse(url) ? new URL(url).hostname.toLowerCase().slice(0, LONGEST) : 'invalid';
    return { source: 'link', ext: 'link', host };
  }
  return {
    source: 'file',
    ext: /\.([a-z0-9]{1,8})$/i.exec(name)?.[1]?.toLowerCase() ?? 'none',
    mime: type?.toLowerCase().slice(0, LONGEST) || 'unknown',
    bytes: Math.max(0, Math.round(size) || 0),
  };
}
