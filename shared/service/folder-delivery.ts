// Folders that are offered to a workspace where the sender can't put them: what the service says of such a delivery.

/** A workspace that was found by what a person typed. */
export interface DeliveryDestination {
  slug: string;
  publicId: string;
  name: string;
  /** "direct": the person may put folders there. "request": its owners have to accept them. */
  match: 'direct' | 'request';
}

export interface DeliveryWish {
  sourcePaths: string[];
  /** The workspace's public id. */
  destWorkspaceId: string;
  /** Without it, the folders leave the sender's workspace when they are accepted. */
  mode?: 'copy';
}

export interface FolderDeliveryView {
  id: string;
  /** "withdrawn": the folders aren't the sender's to give any more. */
  status: 'pending' | 'accepted' | 'declined' | 'withdrawn';
  sender: { name: string; avatarUrl: string | null };
  workspace: { slug: string; name: string };
  /** A folder has a path once it has arrived. */
  folders: { name: string; path?: string }[];
}
