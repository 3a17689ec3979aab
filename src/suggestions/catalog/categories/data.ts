/** Data. `category-lines.ts` describes the format. */
export const data = `
data-science: Data Science
  Data Scientists, Applied Data Science, Data Science Notebooks
  jupyter, kaggle, towards data science, rstudio
  kaggle.com, towardsdatascience.com, jupyter.org, datacamp.com
  machine learning, statistics, data analytics, python, data visualization, feature engineering, predictive models, notebooks
statistics: Statistics
  Statistical Analysis, Probability, Applied Statistics
  r project, spss, bayesian statistics, hypothesis test, regression analysis, statsmodels
  r-project.org, statista.com, destatis.de, insee.fr, ine.es
  data science, mathematics, surveys, open data, data analytics, standard deviation, confidence interval, sampling
data-analytics: Data Analytics
  Data Analysis, Analytics Tools
  mixpanel, amplitude analytics, google looker, exploratory analysis, alteryx
  mixpanel.com, amplitude.com
  business intelligence, cohort analysis, data visualization, exploratory data analysis, data science, web analytics, sql, spreadsheets, funnel analysis, key figures, user segments
data-visualization: Data Visualization
  Charts and Graphs, Infographics, Data Viz
  datawrapper, d3js, flourish studio, plotly, matplotlib, chartjs
  datawrapper.de, d3js.org, flourish.studio, informationisbeautiful.net, ourworldindata.org
  data analytics, business intelligence, statistics, graphic design, geographic data, bar charts, interactive maps, visual storytelling
business-intelligence: Business Intelligence
  BI, BI Tools, Business Dashboards
  power bi, tableau dashboard, qlik, metabase, apache superset, looker studio
  powerbi.microsoft.com, tableau.com, qlik.com, metabase.com
  data analytics, data warehousing, data visualization, management, sql, performance indicators, self-service reports, executive dashboard
spreadsheets: Spreadsheets
  Excel, Spreadsheet Templates, Spreadsheet Formulas
  microsoft excel, google sheets, vlookup, pivot table
  sheets.google.com, exceljet.net, chandoo.org, excel-pratique.com, office-lernen.com
  calculators, data analytics, documents and word processing, budgeting, business intelligence, cell formulas, conditional formatting, macros
open-data: Open Data
  Public Data, Government Data, Open Data Portals
  data gov, eurostat, govdata, open government
  data.gov, data.europa.eu, govdata.de, data.gouv.fr, datos.gob.es
  datasets, statistics, government services, geographic data, journalism, public records, freedom of information, census figures
datasets: Datasets
  Data Sets, Training Data, Sample Data
  kaggle datasets, imagenet, uci repository, google dataset search
  datasetsearch.research.google.com, archive.ics.uci.edu, zenodo.org, image-net.org
  open data, machine learning, data science, research papers, web scraping, labeled examples, data download, data dictionary
web-scraping: Web Scraping
  Data Scraping, Web Crawling, Data Extraction
  beautifulsoup, scrapy, puppeteer, apify, octoparse, scraper api
  scrapy.org, apify.com, pptr.dev, octoparse.com
  python, automation, datasets, search engines, data engineering, headless browser, page parsing, proxies
digital-archives: Digital Archives
  Online Archives, Historical Archives, Digital Collections
  europeana, gutenberg project, internet archive texts, gallica
  europeana.eu, archive.org, gallica.bnf.fr, deutsche-digitale-bibliothek.de, bne.es
  web archives, libraries, history, genealogy, museums, digitized manuscripts, old newspapers, public domain
geographic-data: Geographic Data
  GIS, Geodata, Geospatial Analysis
  qgis, arcgis, postgis, google earth engine, mapbox, leafletjs
  qgis.org, esri.com, mapbox.com, geoportal.de, geoportail.gouv.fr
  maps and navigation, open data, geography, data visualization, databases, satellite imagery, coordinates, map layers
data-engineering: Data Engineering
  Data Pipelines, Big Data, ETL
  apache spark, databricks, apache beam, fivetran, airbyte, parquet files
  databricks.com, spark.apache.org, airbyte.com, fivetran.com
  data warehousing, data orchestration, databases, python, data quality, batch processing, stream processing, data lake
data-warehousing: Data Warehousing
  Data Warehouses, Data Lakehouse, Cloud Data Warehouse
  snowflake warehouse, bigquery, amazon redshift, clickhouse
  snowflake.com, clickhouse.com, duckdb.org
  data engineering, business intelligence, sql, analytics engineering, databases, star schema, fact tables, columnar storage
analytics-engineering: Analytics Engineering
  Data Modeling, Data Transformation, Metrics Layer
  dbt core, dbt labs, dataform, sqlmesh
  getdbt.com, sqlmesh.com
  data warehousing, data analytics, sql, data quality, data lineage, semantic layer, transformation models, tested tables
data-quality: Data Quality
  Data Cleaning, Data Validation, Data Observability
  great expectations data, openrefine, monte carlo data, soda core
  greatexpectations.io, openrefine.org, montecarlodata.com, soda.io
  data engineering, master data management, data lineage, analytics engineering, duplicate records, missing values, completeness, anomaly checks
data-lineage: Data Lineage
  Data Catalogs, Data Governance, Metadata Management
  openlineage, datahub catalog, apache atlas, collibra
  openlineage.io, collibra.com, datahubproject.io, atlan.com
  data quality, master data management, data engineering, analytics engineering, data protection law, column lineage, upstream sources, impact analysis
data-orchestration: Data Orchestration
  Workflow Orchestration, Data Workflows, Job Scheduling
  apache airflow, dagster, prefect flow, luigi pipeline
  airflow.apache.org, dagster.io, prefect.io, kestra.io
  data engineering, automation, data warehousing, devops, reverse etl, task dependencies, scheduled jobs, pipeline runs
experimentation: Experimentation
  Controlled Experiments, Split Testing, Online Experiments
  optimizely, growthbook, feature flags, launchdarkly
  optimizely.com, growthbook.io, launchdarkly.com, vwo.com
  product management, statistics, web analytics, ux research, data analytics, control group, test variants, statistical significance
master-data-management: Master Data Management
  Master Data, Golden Records, Reference Data
  informatica mdm, reltio, semarchy, profisee
  reltio.com, semarchy.com, informatica.com
  data quality, data lineage, crm, databases, data engineering, product data, customer records, deduplication
reverse-etl: Reverse ETL
  Data Activation, Customer Data Platforms, Operational Analytics
  hightouch, census reverse etl, rudderstack, segment cdp
  hightouch.com, rudderstack.com, getcensus.com, segment.com
  data warehousing, crm, data orchestration, data engineering, marketing, audience sync, customer profiles, warehouse to apps
knowledge-graphs: Knowledge Graphs
  Semantic Web, Graph Databases, Ontologies
  neo4j, sparql, wikidata query, rdf triple
  neo4j.com, wikidata.org, schema.org, dbpedia.org
  databases, retrieval-augmented generation, knowledge management, linguistics, data visualization, linked data, entities and relations, taxonomy
web-analytics: Web Analytics
  Website Analytics, Traffic Analysis, Visitor Statistics
  google analytics, matomo, plausible analytics, google tag manager, hotjar, similarweb
  analytics.google.com, matomo.org, plausible.io, hotjar.com, similarweb.com
  search engine optimization, data analytics, online advertising, experimentation, marketing, page views, bounce rate, conversion tracking
`;
