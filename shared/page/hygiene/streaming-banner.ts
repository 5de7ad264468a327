/** On the note that a page shows while it is being written. */
export const STREAMING_BANNER_ATTR = 'data-ai-streaming-banner';
