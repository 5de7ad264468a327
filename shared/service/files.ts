// Files and folders, for which the service and the workspace on this computer answer alike. Whatever names an item is its drive
// path, also as the `rest` of a route.
import type { TreeNode } from '../files/tree-node.ts';
import type { TextSplice } from '../text/text-merge.ts';

/** Comes with a page that holds what somebody else has written: its scripts may be theirs. */
export const WRITTEN_BY_OTHERS_HEADER = 'X-LX-Written-By-Others';

/** What a new item does when its name is taken. */
export interface NamingWish {
  /** Takes a free name. */
  ensureUnique?: boolean;
  /** "paren": with its number in parentheses. */
  uniqueStyle?: 'paren' | 'plain';
}

/** Of whoever sends the files of a folder one by one. */
export interface FolderWish {
  /** The folder around the new file, which is there: once it is gone, or has another name, the file is refused, and doesn't make it anew. */
  within?: string;
}

/** Whoever saves a text again and again may go before they hear what came of a save. */
export interface NamedSave {
  /** Another one for each save. */
  name?: string;
  /** Those before it that had no answer, oldest first. What they have made of the file counts as seen. */
  unheard?: readonly string[];
  /** In place of a long text: how it differs from that of the revision, and from those of the unheard ones. Null where too much does. */
  changes?: readonly (TextChange | null)[];
  /** Its person has done nothing in the page yet: a script of it has written that by itself. */
  isUntouched?: boolean;
}

export interface TextChange extends TextSplice {
  /** The length of the text that it was made from. */
  of: number;
}

interface Done {
  success: boolean;
}

export interface FileRoutes {
  'POST /files': {
    body: { folderPath: string; fileName: string; content?: string } & NamingWish;
    answer: Done & { filePath: string; created: boolean };
  };
  'GET /files/*': { answer: Done & ReadPage };
  /** Refused when the file isn't the one of this revision any more. */
  'POST /files/*': {
    body: { content?: string; revision?: string; keepVersion?: boolean } & FolderWish & NamedSave;
    answer: Done & { revision: string; madeAnew?: boolean; newPath?: string };
  };
  'POST /files/copy-item': {
    body: {
      sourcePath: string;
      destPath: string;
      /** A copy, unless it is "move". */
      mode?: 'copy' | 'move';
      isFolder?: boolean;
      ensureUnique?: boolean;
    };
    /** `leftOut`: so many items of a folder could not be copied. */
    answer: Done & { destPath: string; leftOut?: number };
  };
  'POST /folders': {
    /** `accessScope`: of a new folder at the top of a workspace. */
    body: { parentPath: string; name: string; accessScope?: string } & NamingWish;
    answer: Done & { folderPath: string };
  };
  'POST /folders/import': { body: { path: string }; answer: Done & { tree: TreeNode[] } };
  /** As long as there is room, with all that is in it. A sync asks for every entry of the folder itself (`WHOLE_FOLDER`). */
  'GET /dirs/*': { query?: { whole?: 1 }; answer: Done & { tree: TreeNode[] } };
  'POST /items/move': {
    body: { sourcePath: string; destinationFolder: string };
    /**
     * `staysOpen`: the folder was private once, and is no more, although it lies at the top again. `offWeb`: people could see something of
     * the item on the web until now.
     */
    answer: Done & { newPath: string; staysOpen?: boolean; offWeb?: boolean };
  };
  'POST /items/rename': { body: { path: string; newName: string }; answer: Done & { newPath: string } };
  /**
   * The page has got this place in a folder that is kept in step with the one here. It comes along with all that belongs to it; links stay as
   * they are, since they do so there.
   */
  'POST /items/renamed': { body: { sourcePath: string; destPath: string }; answer: Done & { newPath: string } };
  /** Into the trash. */
  'DELETE /items/*': { answer: Done };
}

export interface ReadPage {
  path: string;
  name: string;
  content: string;
  revision: string;
  permissions?: TreeNode['permissions'];
  effectiveRole?: TreeNode['effectiveRole'];
  /** The service writes it, and nobody else. */
  isSystemGenerated?: boolean;
  /** Somebody else has written the page, or may change it: its scripts are theirs. */
  isByOthers?: boolean;
}

export interface PageIdRoutes {
  'GET /pages/resolve': { query: { filePath: string }; answer: PageId };
  /** The way back from an id. */
  'GET /pages/*': { answer: PageId };
}

export interface PageId {
  id: string;
  publicId: string;
  /** Leads to the page also when it has got another name, and another page its old one. */
  lastingId?: string;
  filePath: string;
  title?: string;
}

export interface PlaceRoutes {
  /**
   * Where items are by now, by the paths at which somebody knew them. What is still there, is gone or is closed to whoever asks is left
   * out.
   */
  'POST /items/places': { body: { paths: readonly string[] }; answer: { places: Record<string, string> } };
}

export interface SearchRoutes {
  /** Of all workspaces, or of one. */
  'GET /search': { query: { q: string; wsSlug?: string }; answer: { results: FoundPage[] } };
}

export interface FoundPage {
  path: string;
  name: string;
  label: string;
  thumbnailUrl?: string | null;
  /** The found words between U+0002 and U+0003, with some text around them. */
  snippet: string;
  /** Another workspace shares it. */
  isExternal?: boolean;
  workspaceName?: string;
}

export interface MediaRoutes {
  /** The pictures, films and sounds in a folder and below. */
  'POST /media/list': {
    body: { prefix: string };
    answer: Done & { media: { name: string; path: string; type: string }[] };
  };
  /** The person has chosen these files for a page, in the app's own menus. Whoever else has written the page, it may show them now. */
  'POST /media/chosen': { body: { pagePath: string; files: string[] }; answer: Done };
  /** The picture at an address of the web. */
  'POST /media/import-image-url': { body: { wsSlug?: string; url: string }; answer: WebPicture };
}

export interface UploadRoutes {
  /** A picture or sound of a page, in base64. With `page`, it lies beside that, also when the page has another name by then. */
  'POST /media/upload': {
    body: { key: string; content: string; contentType?: string; page?: string } & FolderWish & SeenFile;
    answer: Done & { key: string; url: string };
  };
}

/** With it, a file that somebody has changed or made meanwhile is left alone. */
export interface SeenFile {
  /** The `ETag` of the file that has this name, as the sender has seen it, or `NO_FILE`. */
  replaces?: string | undefined;
}

/** A file in pieces, which can be sent again and go on after a break. Chats send theirs so, too. */
export interface PieceRoutes {
  'POST /uploads/init': {
    body: {
      destPath: string;
      fileName: string;
      totalSize: number;
      contentType: string;
      replace?: boolean;
      /** Has the same name for all that is uploaded at once, where there are pages among it: they show what came with them. */
      together?: string | undefined;
    } & FolderWish;
    answer: { uploadId: string };
  };
  /** Counted from 0, in base64. */
  'POST /uploads/:upload/chunk': { body: { chunkIndex: number; data: string }; answer: unknown };
  'GET /uploads/:upload/status': { answer: { uploadedIndices: number[] } };
  /** Puts the file together, under a free name. */
  'POST /uploads/:upload/complete': { body: SeenFile; answer: { filePath?: string } | null };
  'DELETE /uploads/:upload': { answer: unknown };
}

export interface WebPicture {
  /** In base64. */
  data: string;
  name: string;
  mimeType: string;
}
