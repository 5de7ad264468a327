// A file that a contractor has sent, as staff look at it: a picture can be opened in its full size.
import type { ReactNode } from 'react';
import type { SeenFile as Seen } from '#shared/service/partners/contractor-staff.ts';
import { apiUrl } from '../../../core/service/api-address.ts';
import { AuthedThumb } from '../../form/authed-thumb.tsx';

export function SeenFile({ file, size }: { file: Seen; size?: number }): ReactNode {
  const { key, name, contentType } = file;
  const url = apiUrl(`/sys-admin/contractors/files/${encodeURIComponent(key)}`);
  const kind = contentType?.startsWith('video/') ? 'video' : undefined;
  const thumb = <AuthedThumb url={url} name={name} kind={kind} size={size} />;
  if (!contentType?.startsWith('image/')) return thumb;
  return (
    <div className="ctr-picture">
      {thumb}
      <a href={url} target="_blank" rel="noopener noreferrer" aria-label={`Full size of ${name}`}>
        Full size
      </a>
    </div>
  );
}
