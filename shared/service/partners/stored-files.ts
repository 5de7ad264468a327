// The papers, pictures and films that partners send, and that are sent to them. A file is known by its key.

export interface StoredFile {
  key: string;
  name: string;
}

/** What the file is, the service finds out by itself. */
export interface FileUpload {
  fileName: string;
  contentType: string;
  dataBase64: string;
}

export const FILE_MAX_BYTES = 10 * 1024 * 1024;

export type TaskFileKind = 'video' | 'screenshot';

/** What a file is sent as: an identity card, the code by which somebody is paid, or a part of their work. */
export type UploadKind = 'id' | 'qr' | TaskFileKind;

export interface PartnerFileRoutes {
  'POST /affiliate/upload-license': { body: FileUpload; answer: StoredFile };
  /** For everybody with an account: applicants and staff send files, too. */
  'POST /contractor/upload': { body: FileUpload & { kind: UploadKind }; answer: StoredFile };
  /** For whoever has sent the file, and whom it was sent to. */
  'GET /contractor/files/:file': { answer: Blob };
  'GET /sys-admin/contractors/files/:file': { answer: Blob };
}
