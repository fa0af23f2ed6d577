// Side-effect module: removes repeated query parameters from the browser's address on import.
import { withSingleParameters } from './linkParameters';

const { href } = window.location;
const address = withSingleParameters(href);
// The router reads the address from `window.location`.
if (address !== href) window.history.replaceState(null, '', address);
