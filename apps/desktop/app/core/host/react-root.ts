// React begins here, in a file of the build that holds nothing else: browsers keep it when the app is new.
import { createRoot, type Root } from 'react-dom/client';

export { createRoot, type Root };
