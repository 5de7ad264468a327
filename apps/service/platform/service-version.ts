/** What "/version" answers. A build for the web would have its commit here. */
export const SERVICE_VERSION = 'development';
