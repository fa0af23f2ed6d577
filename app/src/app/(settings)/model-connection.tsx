export { ModelConnection as default } from '../../models/connectionScreen';
