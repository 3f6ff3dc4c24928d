/** What a page loads in place of its services library to run on the simulated plant. */
export { GRPCWebCorvaneServicesWendrel as default } from './GRPCWebCorvaneServicesWendrel.ts';
