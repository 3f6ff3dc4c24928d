/** What a page loads as its services library to talk to the control system's server. */
export { GRPCWebCorvaneServicesPelori as default } from './GRPCWebCorvaneServicesPelori.ts';
