// The service counts by which control people open the comments of a page. On this computer nobody does.
import { isLocalContext } from '../../../core/host/host.ts';
import {
  reportToolbarCommentsOpen,
  type TOOLBAR_COMMENTS_VIA,
} from '../../../drive/files/comments-open-report.ts';
import { pageIdentity } from '../changes/page-identity.ts';

export function noteCommentsOpened(control: keyof typeof TOOLBAR_COMMENTS_VIA): void {
  if (!isLocalContext()) reportToolbarCommentsOpen(pageIdentity.get().pageId, control);
}
