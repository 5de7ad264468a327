// Sends a file to the materials of a workspace, piece by piece.
import type { MaterialAnswer, MaterialPiece } from '#shared/service/materials.ts';
import { requestFor } from '../../core/service/ask.ts';
import { fetchRetry } from '../../drive/uploads/media-upload.ts';
import { refusalOf } from './materials.ts';

/**
 * A multiple of three, so a full piece encodes to base64 without padding: 3,145,728 bytes become
 * 4,194,304 characters.
 */
const PIECE_BYTES = 3 * 1_048_576;

export interface MaterialPlace {
  wsSlug: string;
  folderPath?: string;
}

export async function uploadMaterial(
  file: File,
  { wsSlug, folderPath }: MaterialPlace,
  onChunk: (chunkIndex: number, totalChunks: number) => void = () => {},
): Promise<MaterialAnswer> {
  // An empty file still sends one empty piece, otherwise the service would hear nothing of it. A
  // file of 7 MiB makes three pieces: 3, 3 and 1.
  const totalChunks = Math.max(1, Math.ceil(file.size / PIECE_BYTES));
  // Shared by all pieces: the one `uploadId` ties them together.
  const about = { wsSlug, folderPath, totalChunks, uploadId: crypto.randomUUID(), name: file.name };
  let answer: MaterialAnswer = {};
  for (let chunkIndex = 0; chunkIndex < totalChunks; chunkIndex++) {
    onChunk(chunkIndex, totalChunks);
    const bytes = await file.slice(chunkIndex * PIECE_BYTES, (chunkIndex + 1) * PIECE_BYTES).arrayBuffer();
    const piece: MaterialPiece = {
      ...about,
      chunkIndex,
      mimeType: file.type || 'application/octet-stream',
      content: new Uint8Array(bytes).toBase64(),
    };
    const response = await fetchRetry(...requestFor('POST /materials/upload', {}, { body: piece }));
    if (!response.ok) throw await refusalOf(response);
    // Pieces go one after another, so what is returned is the answer to the last one.
    answer = await response.json();
  }
  return answer;
}
