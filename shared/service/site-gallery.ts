// What the service says of a workspace's sites, for the galleries in its pages.

/** GET "/site-gallery/:workspace": the listed sites, the newest first. Everybody may ask. */
export interface SiteGallery {
  sites: ListedSite[];
}

export interface ListedSite {
  /** The folder's path below the workspace. */
  slug: string;
  title: string;
  url: string;
  /** When it was first published. */
  publishedAt: string;
}

/** GET "/workspaces/:workspace/gallery-folders", for members: what a gallery can be made of. */
export interface GalleryFolders {
  folders: GalleryFolder[];
}

export interface GalleryFolder {
  slug: string;
  /** Of its site, when it has one that is listed. */
  publishedUrl?: string | null;
  /** The file that the folder's card opens. */
  cardTargetFile?: string | null;
}
