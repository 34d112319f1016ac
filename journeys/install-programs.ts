import { installShareServers } from '../standins/shares/share-servers';

/** Once for all journeys, before any of them runs. */
export default installShareServers;
