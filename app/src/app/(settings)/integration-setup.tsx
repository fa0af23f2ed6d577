export { IntegrationSetup as default } from '../../integrations/integrationsScreen';
