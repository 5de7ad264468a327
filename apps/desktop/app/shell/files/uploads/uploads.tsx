// The upload dialog and the panel of running uploads, over every screen. Their code comes when there is something to
// show.
import { type ReactNode, Suspense, useSyncExternalStore } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { openOverlays } from '../../../core/overlays/open-overlays.ts';
import { useStore } from '../../../core/store.ts';
import { subscribeToUploads, uploadJobs } from '../../../drive/uploads/upload-jobs.ts';
import type { UploadRequest } from './ask-for-upload.ts';

const UploadScreens = lazyNamed(() => import('./upload-dialog.tsx'), 'UploadScreens');

export function Uploads(): ReactNode {
  const request = useStore(openOverlays, (open) => open.get('upload')) as UploadRequest | undefined;
  const hasUploads = useSyncExternalStore(subscribeToUploads, () => uploadJobs().length > 0);
  return <Suspense fallback={null}>{(request || hasUploads) && <UploadScreens request={request} />}</Suspense>;
}
