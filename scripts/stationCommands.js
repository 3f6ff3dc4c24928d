import { loadServer } from './loadServer.js';

const servers = new Map();
let loading;

/** Starts a scriptable station server for a test that runs in a page, and tells its address. */
export async function startStation() {
  loading ??= loadServer();
  const server = await (await loading).start({ port: 0, scriptable: true });
  servers.set(server.url, server);
  return server.url;
}

export async function stopStation(_context, url) {
  await servers.get(url)?.stop();
  servers.delete(url);
}
