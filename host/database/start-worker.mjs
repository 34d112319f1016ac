// A thread starts without the TypeScript loader of the program, so it brings its own.
import { register } from 'tsx/esm/api';

register();
await import('./worker.ts');
