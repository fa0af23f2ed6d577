// Acts when it is loaded: import it bare.
import { withSingleParameters } from './linkParameters';

const { href } = window.location;
const address = withSingleParameters(href);
// The router reads the browser's address by itself.
if (address !== href) window.history.replaceState(null, '', address);
