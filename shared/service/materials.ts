// Grounding materials: the files and links that a workspace keeps for Vyr to draw facts from.

export type MaterialStatus = 'PENDING' | 'SCANNING' | 'EXTRACTING' | 'READY' | 'BLOCKED' | 'FAILED';

export interface GroundingMaterial {
  id: string;
  /** Its address, for a page that was added by a link. */
  originalFileName: string;
  mimeType: string;
  sizeBytes: number;
  /** Only what is ready grounds a request. */
  status: MaterialStatus;
  /** ISO 8601. */
  createdAt: string;
  extractedTokens?: number;
  permissions: { delete: boolean; use: boolean };
}

/** One piece of a file after another. */
export interface MaterialPiece {
  wsSlug: string;
  folderPath?: string;
  uploadId: string;
  name: string;
  mimeType: string;
  chunkIndex: number;
  totalChunks: number;
  /** Base64. */
  content: string;
}

export interface MaterialAnswer {
  materialId?: string;
  status?: MaterialStatus;
}

export interface MaterialRoutes {
  'GET /materials': { query: { wsSlug: string }; answer: GroundingMaterial[] };
  'GET /materials/:material/status': { answer: { status: MaterialStatus } };
  'DELETE /materials/:material': { answer: unknown };
  /** The service reads the page. */
  'POST /materials/import-url': {
    body: { wsSlug: string; url: string; folderPath?: string };
    answer: MaterialAnswer;
  };
  /** Empty until the last piece has come. */
  'POST /materials/upload': { body: MaterialPiece; answer: MaterialAnswer };
}

/** The service is done with it. */
export function isSettled(status: MaterialStatus): boolean {
  return status === 'READY' || status === 'BLOCKED' || status === 'FAILED';
}
