/** The services library. A build for another server replaces this module. */
export { GRPCWebCorvaneServicesPelori as CorvaneServices } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';
