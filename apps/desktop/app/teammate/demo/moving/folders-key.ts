/** Where the demo keeps its person's shared folders over a reload, in the session's storage. */
export const FOLDERS_KEY = 'tm-mock-folders';
