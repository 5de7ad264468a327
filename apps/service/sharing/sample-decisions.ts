// What the sample studio's owner has to decide, in every state that people can meet: somebody asks for a page, somebody
// offers a folder. Their ids stay the same, so that their links can be kept.
import type { AccessRequestView } from '#shared/service/access-requests.ts';
import type { DeliveryWish, FolderDeliveryView } from '#shared/service/folder-delivery.ts';

export const SAMPLE_REQUESTS = [
  { id: 'request-sample', status: 'PENDING', label: 'A request for access to a page' },
  { id: 'request-granted', status: 'APPROVED', label: 'The same, granted' },
  { id: 'request-denied', status: 'DENIED', label: 'The same, denied' },
] as const satisfies readonly { id: string; status: AccessRequestView['status']; label: string }[];

export const SAMPLE_DELIVERIES = [
  { id: 'delivery-sample', status: 'pending', label: 'A folder that is offered to the studio' },
  { id: 'delivery-accepted', status: 'accepted', label: 'The same, accepted' },
  { id: 'delivery-declined', status: 'declined', label: 'The same, declined' },
  { id: 'delivery-withdrawn', status: 'withdrawn', label: 'The same, no longer theirs to give' },
] as const satisfies readonly { id: string; status: FolderDeliveryView['status']; label: string }[];

/** Who asks, for what, and of whom. */
export const SAMPLE_REQUEST = {
  asker: 'emil',
  workspace: 'ws-harbour',
  names: ['Spring fair', 'Opening hours', 'index.html'],
  role: 'EDITOR',
  message: 'I could put the hours of the ferry in.',
} as const;

/** A copy: the sender keeps theirs, however often it is tried. */
export const SAMPLE_DELIVERY = {
  sender: 'chiara',
  folder: 'Press kit',
  wish: { destWorkspaceId: 'ws-harbour', mode: 'copy' },
} as const satisfies { sender: string; folder: string; wish: Partial<DeliveryWish> };
