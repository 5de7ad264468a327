// Opens a PDF file of the drive with the reader, which works in a thread of its own and asks only for the parts of the
// file that it needs. Nothing in a file runs as a script.
import {
  GlobalWorkerOptions,
  getDocument,
  PasswordException,
  type PDFDocumentLoadingTask,
  type PDFDocumentProxy,
  VerbosityLevel,
} from 'pdfjs-dist';
import workerAddress from 'pdfjs-dist/build/pdf.worker.min.mjs?url';
import { credentialHeaders } from '../../../../core/service/api-client.ts';
import { type FileProblem, Unshowable } from '../../file-problem.ts';
import { fileAddress } from '../../read-file.ts';

/** Fails with `Unshowable`. The document is closed when `leaving` is aborted. */
export async function openPdf(path: string, leaving: AbortSignal): Promise<PDFDocumentProxy> {
  const opening = getDocument({
    ...readerSetUp(),
    url: fileAddress(path),
    httpHeaders: credentialHeaders(),
    withCredentials: true,
    disableStream: true,
    disableAutoFetch: true,
    rangeChunkSize: PIECE_BYTES,
  });
  leaving.addEventListener('abort', () => void opening.destroy());
  try {
    return await opening.promise;
  } catch (error) {
    throw new Unshowable(problemOf(error), error);
  }
}

/** For reading its words; only with `isDrawn` does it load fonts. Whoever opens it destroys what this answers. */
export function openPdfBytes(bytes: Uint8Array, isDrawn = false): PDFDocumentLoadingTask {
  return getDocument({ ...readerSetUp(), data: bytes, disableFontFace: !isDrawn });
}

const PIECE_BYTES = 512 * 1024;

function readerSetUp() {
  GlobalWorkerOptions.workerSrc = workerAddress;
  return { BinaryDataFactory: ReaderFiles, verbosity: VerbosityLevel.ERRORS };
}

function problemOf(error: unknown): FileProblem {
  if (error instanceof PasswordException) return 'locked';
  const { name, message } = error as Error;
  if (name !== 'InvalidPDFException') return 'not-loaded';
  return /\bempty\b/.test(message) ? 'empty' : 'broken';
}

/** Character maps, stand-in fonts and picture decoders. They come with the app, and each is loaded when a file needs it. */
const ADDRESSES = import.meta.glob<string>(
  '../../../../../../../node_modules/pdfjs-dist/{cmaps/*.bcmap,standard_fonts/*.{pfb,ttf},wasm/{jbig2,openjpeg}.wasm}',
  { query: '?url', import: 'default', eager: true, exhaustive: true },
);

class ReaderFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const address = Object.entries(ADDRESSES).find(([path]) => path.endsWith(`/${filename}`))?.[1];
    const response = address ? await fetch(address) : null;
    if (!response?.ok) throw new Error(`The PDF reader's file ${filename} is missing`);
    return new Uint8Array(await response.arrayBuffer());
  }
}
