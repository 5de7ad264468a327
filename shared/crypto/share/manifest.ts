// The signed description of one private copy on its way, and what can be wrong with a package.

export const PACKAGE_MAGIC = 'LXPK1';
export const PACKAGE_MAX_BYTES = 200 * 1024 * 1024;

export type ShareRole = 'view' | 'comment' | 'edit';
/** The first copy, one that a recipient sends back, or the owner's later version. */
export type PackageKind = 'send' | 'reply' | 'update';

export interface PackageFile {
  /** The path inside the package. */
  path: string;
  size: number;
  /** Of the bytes as they travel: 64 lower-case hexadecimal digits. */
  sha256: string;
}

/** Something beside the files that the sender is told about. */
export interface PackageDependency {
  kind: 'answers-kept' | 'link-not-sent' | 'included-outside' | 'left-out';
  count?: number;
}

export interface PackageSender {
  userId: string;
  name: string;
  signKey: string;
  boxKey: string;
}

export interface PackageManifest {
  v: 1;
  shareId: string;
  kind: PackageKind;
  title: string;
  /** The package path of the item's first page. */
  root: string;
  sender: PackageSender;
  recipients: { userId: string; name: string; role: ShareRole }[];
  /** People without an account yet, by their address in lower case. */
  invited?: { email: string; role: ShareRole }[];
  files: PackageFile[];
  /** The version that this package was made against: package path to digest. */
  base: Record<string, string>;
  dependencies: PackageDependency[];
  note?: string;
  /** Package paths that the sender has deleted since `base`. */
  removed?: string[];
  createdAt: string;
}

export type PackageErrorCode =
  | 'bad-path'
  | 'too-large'
  | 'bad-key'
  | 'bad-frames'
  | 'wrong-sender'
  | 'bad-signature'
  | 'bad-archive'
  | 'not-a-recipient';

export class PackageError extends Error {
  readonly code: PackageErrorCode;
  readonly detail: string | undefined;

  constructor(code: PackageErrorCode, detail?: string) {
    super(detail ? `${code}: ${detail}` : code);
    this.name = 'PackageError';
    this.code = code;
    this.detail = detail;
  }
}
