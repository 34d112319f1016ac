import { connectHost } from '../../src/host/socket-host';

/** Puts a connected host where a test in a browser finds it. */
Object.assign(window, { connected: connectHost() });
