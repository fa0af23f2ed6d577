export { Integrations as default } from '../../integrations/integrationsScreen';
