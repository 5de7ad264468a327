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
