/** The makers' API server. The name ends in ".example", which nobody can own. */
export const DEFAULT_ZELU_API_BASE_URL = 'https://api.zelu.example/';
