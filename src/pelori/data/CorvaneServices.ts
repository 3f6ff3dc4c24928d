import CorvaneServicesLibrary from 'CorvaneServices';
import type { GRPCWebCorvaneServicesPelori as Library } from '#services/grpcweb/GRPCWebCorvaneServicesPelori.ts';

/** The services library as the application uses it. A variant leaves out what its server doesn't have. */
export type CorvaneServices = Pick<
  Library,
  | 'isReady'
  | 'events'
  | 'constants'
  | 'register'
  | 'dispose'
  | 'viewDefinitionService'
  | 'tableCursorService'
  | 'listService'
  | 'pointDataService'
  | 'subscriptionService'
  | 'pointHistorySubscriptionService'
> &
  Partial<
    Pick<
      Library,
      | 'eventMessages'
      | 'getRequirements'
      | 'lastHeardTime'
      | 'updateUser'
      | 'notificationService'
      | 'eventManagerService'
    >
  >;

/** The page's import map says which variant answers to the module's name. */
export const CorvaneServices: new () => CorvaneServices = CorvaneServicesLibrary;
