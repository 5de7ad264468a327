// Where every host of the program serves the page runtime: the script that runs first in a page opened for editing.

export const PRELOAD_SRC = '/static/iframe-preload.js';
