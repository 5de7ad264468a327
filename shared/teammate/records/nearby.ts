// Files from the person's other computers in the same network, without the service between them.

export interface NearbyState {
  on: boolean;
  /** Those that are there now. */
  peers: readonly NearbyPeer[];
}

export interface NearbyPeer {
  /** Of the device. */
  id: string;
  name: string;
}

export interface NearbyFile {
  ref: string;
  name: string;
  folder: string;
  /** In bytes. */
  size: number;
}

export interface NearbyFound {
  files: readonly NearbyFile[];
  /** An ask that can be sent to whoever the device belongs to. */
  ask?: string;
}

export interface NearbyGot {
  savedId: string;
  name: string;
}
